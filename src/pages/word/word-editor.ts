// What the rooms of this editor work with: the open document, its pages, and the ways to change and show both.
import type { DocumentProperties } from '#core/document-properties/package-properties.ts';
import type { WordPosition, WordSelection } from '#docx/edit/document/positions.ts';
import type { FormatAt } from '#docx/edit/format/format-at.ts';
import type { WordEditRecord } from '#docx/edit/records/edit-kinds.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { StepOptions, StoryEdit, WordEditorSession } from '#docx/editor/editor-session.ts';
import type { TextPosition } from '#docx/layout/places/text-places.ts';
import type { WordSection } from '#docx/model/section.ts';
import type { ViewOptions } from '#docx/views/prepared-document.ts';
import type { CommentDesk } from '#pages/shared/comments/comment-desk.ts';
import type { EditorFrame } from '#pages/shared/editor/editor-frame.ts';
import type { LinkDesk } from '#pages/shared/links/link-desk.ts';
import type { ShapePulling } from '#pages/shared/objects/place/shape-pulling.ts';
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import type { TextInput } from '#pages/shared/surface/text-input.ts';
import type { SavePayload } from '#shared/documents/documents.ts';
import type { CommentedPages } from './comments/comment-places.ts';
import type { ObjectSelection } from './objects/object-selection.ts';
import type { PageView } from './pages/page-view.ts';

/** When the results of fields are gray. */
export type FieldShading = 'never' | 'selected' | 'always';

export interface WordEditor extends Pick<EditorFrame, keyof EditorFrame> {
  readonly session: WordEditorSession;
  readonly selection: WordSelection;
  readonly pages: PageView;
  readonly input: TextInput;
  /** Where new shapes are pulled up. */
  readonly pulling: ShapePulling;
  /** What pages show beside the text as it was saved. */
  readonly options: ViewOptions;
  /** The section of the caret, which may begin in the middle of a page; of a header, that of its page. */
  readonly section: WordSection | undefined;
  /** The page on which the caret was seen last. */
  readonly caretPage: number;
  /** Where to look for the caret first. A header is on many pages, and the caret only on the one it was put on. */
  readonly nearPage: number;
  /** Blanks, tabs, paragraph ends and entries for indexes show. */
  readonly marksText: boolean;
  toggleMarks(): void;
  readonly fieldShading: FieldShading;
  shadeFields(which: FieldShading): void;
  /** Whether what is selected may take any look and content; a form's fields only take what is typed or pasted. */
  readonly mayEdit: boolean;
  /** Also in a document that is protected for all but comments. */
  readonly mayComment: boolean;
  /** What comments and balloons go by. */
  readonly commented: CommentedPages;
  readonly comments: CommentDesk;
  readonly links: LinkDesk;
  readonly objects: ObjectSelection;

  /** How the selected text looks. */
  readonly format: { readonly now: FormatAt };

  /** Runs an edit of the engine's table, on what is selected where the record names no place. */
  apply(record: WordEditRecord): void;
  /** Runs a command as an undo step with this name, and shows what it did. Unless it joins others, it can be repeated. */
  edit(name: string, command: WordCommand, step?: Pick<StepOptions, 'joins' | 'moves'>): void;
  /** As `edit`, for a command that means one place of the document as it is now. Answers whether it could be run. */
  editOnce(
    name: string,
    command: WordCommand,
    step?: Pick<StepOptions, 'joins' | 'on' | 'labelsLater' | 'moves'>,
  ): boolean;
  /** As `editOnce`, in several stories at once. */
  editStories(name: string, edits: readonly StoryEdit[], joins?: string): boolean;
  undo(): void;
  redo(): void;
  /** Takes back what was only shown for a moment. */
  drop(): void;

  select(selection: WordSelection, atLineEnd?: boolean): void;
  selectAll(): void;
  /** The caret stands elsewhere, though the selection is the same. */
  readonly followCaret: () => void;
  /** Puts the caret at the beginning of a page's text; of the last one's, where there are fewer. */
  goToPage(index: number): void;
  /** The caret is to be looked for on this page. */
  lookAt(page: number): void;
  /** A place of the text as pages name it. */
  textPosition(position: WordPosition): TextPosition;
  /** A place on the pages in the open story; nothing for one of another story. */
  wordPosition(position: TextPosition): WordPosition | undefined;
  show(options: { [option in keyof ViewOptions]: ViewOptions[option] | undefined }): void;
  setZoom(zoom: number, around?: Point): void;
  /** What the document says of itself. */
  readonly properties: DocumentProperties;
  /** The work as a file; typing goes on undisturbed. */
  copy(): Promise<SavePayload>;
}
