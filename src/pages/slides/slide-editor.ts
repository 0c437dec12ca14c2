// What the rooms of this editor work with: the deck, the slide in front, what is selected, and the ways to change them.
import type { Command } from '#pages/shared/commands/command.ts';
import type { CommentDesk } from '#pages/shared/comments/comment-desk.ts';
import type { EditorFrame } from '#pages/shared/editor/editor-frame.ts';
import type { LinkDesk } from '#pages/shared/links/link-desk.ts';
import type { TextInput } from '#pages/shared/surface/text-input.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import type { TableCellBorder } from '#pptx/edit/tables/cell-style.ts';
import type { DeckEditor, EditOptions, EditPlace } from './deck/deck-editor.ts';
import type { DeckSession } from './deck/deck-session.ts';
import type { SlideSelection } from './shapes/selection.ts';
import type { SlideSurface } from './stage/slide-surface.ts';
import type { TextTarget } from './typing/text-target.ts';

/** Where a person was: undo leads there again. */
export interface Place extends EditPlace {
  readonly selection: SlideSelection;
  readonly inMasters: boolean;
}

export interface ViewEdit extends EditOptions {
  /** What the undo button calls it; usually what the first of its operations is called. */
  readonly name?: string;
  /** What is selected afterwards. */
  readonly select?: SlideSelection;
}

/** What was typed and isn't on the slide yet. */
export interface WaitingKeys {
  /** Whether something that was inserted is on its way, and letters wait for it. */
  readonly isWaiting: boolean;
  /** Whether letters wait, or what they are for is on its way: whatever a person does now comes behind them. */
  readonly isLate: boolean;
  /** Does it once all letters that wait are in their texts; at once where none do. */
  behindTyped<Result>(work: () => Result | Promise<Result>): Result | Promise<Result>;
}

export interface SlideEditor extends Pick<EditorFrame, keyof EditorFrame> {
  readonly session: DeckSession;
  readonly editor: DeckEditor<Place>;
  readonly surface: SlideSurface;
  readonly input: TextInput;
  readonly comments: CommentDesk;
  readonly links: LinkDesk;

  readonly deck: DeckModel;
  readonly count: number;
  readonly slide: Slide | undefined;
  /** The slide in front, from 0. */
  readonly current: number;
  /** Where a slide show begins. */
  readonly firstShown: number;
  /** The slides that are chosen beside the one in front, in their order. */
  readonly slideSelection: readonly number[];
  readonly selection: SlideSelection;
  readonly selected: readonly SlideShape[];
  /** What the next lines of cells are drawn with. */
  readonly pen: TableCellBorder;
  setPen(pen: TableCellBorder): void;
  /** Whether masters and layouts stand in the place of the slides. */
  readonly showsMasters: boolean;
  showMasters(on: boolean): Promise<void>;
  readonly showsSorter: boolean;
  /** How large its pictures are; 1 is their usual size. */
  readonly sorterZoom: number;
  showSorter(on: boolean): void;
  readonly showsNotes: boolean;
  toggleNotes(): void;
  /** Whether keys and the clipboard are about slides rather than what is on them. */
  isInThumbnails: boolean;
  /** The section whose menu was opened, until slides are chosen. */
  pointedSection: number | undefined;

  /** The nearest slide that there is. */
  showSlide(index: number, selection?: SlideSelection): void;
  selectSlides(slides: readonly number[], front: number, selection?: SlideSelection): void;
  select(selection: SlideSelection): void;
  /** Opens the text of a shape or cell with all of it selected. */
  openText(target: TextTarget): void;
  /** Letters and keys that come before the work is done are for what it brings. */
  keepKeysFor(work: Promise<unknown>): Promise<void>;
  /** Does it at once, or in its turn when the slide shows what was done before: until then texts may stand elsewhere. */
  inTurn(work: () => void): void;
  /** Keys go to the slide in front from now on. */
  focusSlide(): void;
  setZoom(zoom: number): void;
  fit(): void;

  /** Edits the deck as an undo step; settles when the deck's thread has done it. */
  edit(operations: readonly DeckOperation[], options?: ViewEdit): Promise<void>;
  undo(): void;
  redo(): void;
  /** The deck with this slide in the place of the one that it comes from. */
  withSlide(slide: Slide): DeckModel;

  run(id: string): void;
  /** Runs a command as it is now, and waits until it is done. */
  runCommand(id: string): Promise<void>;
  /** Opens a context menu at the pointer; `own` are commands that only it has, above all others. */
  openMenu(event: MouseEvent, entries: readonly string[], own?: readonly Command[]): void;
}
