// What the rooms of this editor work with: the worker that holds the workbook, what it last told, and the frame.
import type { ChartEditor } from '#pages/charts/chart-editor.ts';
import type { DocumentOutput } from '#pages/output/document-output.ts';
import type { CommentDesk } from '#pages/shared/comments/comment-desk.ts';
import type { DiagramDesk } from '#pages/shared/diagrams/diagram-desk.ts';
import type { EditorFrame } from '#pages/shared/editor/editor-frame.ts';
import type { LinkDesk } from '#pages/shared/links/link-desk.ts';
import type { ShapePulling } from '#pages/shared/objects/place/shape-pulling.ts';
import type { SavePayload } from '#shared/documents/documents.ts';
import type { Box } from '#types/scene.ts';
import type { PrintSettings } from '#xlsx/print/print-settings.ts';
import type { SessionClient } from './link/session-client.ts';
import type { SheetCommentEdit } from './notes/sheet-comments.ts';
import type { SheetObjects } from './objects/sheet-objects.ts';
import type { CellTyping } from './typing/cell-typing.ts';
import type { SheetState } from './worker/session/told-to-page/sheet-state.ts';

export interface SheetEditor extends Pick<EditorFrame, keyof EditorFrame> {
  readonly client: SessionClient;
  readonly output: DocumentOutput;
  /** What the worker last told; nothing before its first answer. */
  readonly sheet: SheetState | undefined;
  readonly typing: CellTyping;
  readonly objects: SheetObjects;
  /** The same, with the elements of a selected chart. */
  readonly charts: ChartEditor;
  readonly diagrams: DiagramDesk;
  readonly comments: CommentDesk<SheetCommentEdit>;
  readonly links: LinkDesk;
  readonly pulling: ShapePulling;
  /** The card of a comment. */
  readonly cards: { open(id: string): void };
  /** The note of the active cell. */
  readonly noteField: { open(): void };
  readonly tabs: { rename(id: number, name?: string): void };
  /** The text of the selected shape. */
  readonly shapeText: { open(): void };

  /** Shows why something failed; the person goes on. */
  do(done: Promise<unknown>): void;
  /** After a command of the ribbon, keys go to the cells again; a field or dialog that it opened keeps them. */
  takeKeysBack(): void;
  setZoom(zoom: number): void;
  clientBox(box: Box): DOMRect;
  /** A point of the page as the grid counts it. */
  gridPoint(point: { readonly x: number; readonly y: number }): { x: number; y: number };
  /** Goes where the link of the active cell leads, also out of the workbook. */
  followLink(): Promise<void>;
  /** Asks whether what cells hold may go. */
  mayReplace(): Promise<boolean>;
  /** Shows a hidden sheet again; who has several chooses. */
  unhideSheet(): void;
  /** What the next prints and exports hold. */
  readonly printSettings: PrintSettings;
  setPrintSettings(settings: PrintSettings): void;
  readsFiles(): boolean;
  /** The work as a file; typing goes on undisturbed. */
  copy(): Promise<SavePayload>;
}
