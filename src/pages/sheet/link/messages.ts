// What the page and the worker that holds a workbook say to each other.

import type { FileOfDocument } from '#pages/shared/editor/opened-package.ts';
import type { ActionName } from '#pages/sheet/worker/actions/actions.ts';
import type { PointerAnswer, PointerAt } from '#pages/sheet/worker/pointer/tool.ts';
import type { BeingTyped } from '#pages/sheet/worker/session/open-entry.ts';
import type { Preparation } from '#pages/sheet/worker/session/opening/painted-ahead.ts';
import type { LinkedStep } from '#pages/sheet/worker/session/requests/linked-step.ts';
import type { SessionWriting, WindowSize } from '#pages/sheet/worker/session/sheet-session.ts';
import type { PrintedNames } from '#pages/sheet/worker/session/told-to-page/printed-sheets.ts';
import type { SelectionStats } from '#pages/sheet/worker/session/told-to-page/selection-stats.ts';
import type { SheetState } from '#pages/sheet/worker/session/told-to-page/sheet-state.ts';
import type { StoredPicture } from '#painting/pictures/named-pictures.ts';
import type { FontFaceAddress } from '#shared/channels/media/fonts.ts';
import type { SheetPlace } from '#shared/documents/document-place.ts';
import type { SavePayload, SteppedDocument } from '#shared/documents/documents.ts';
import type { Scene } from '#types/scene.ts';

/** Requests that aren't actions on the sheet: the window itself, its file and its pages. */
export interface HostRequests {
  /** The grid is painted there; it comes before all else. */
  takeCanvas(canvas: OffscreenCanvas): void;
  /** Makes a worker that waits for a workbook quick to show it. */
  prepare(given: Preparation): void;
  open(given: {
    readonly document: FileOfDocument;
    readonly faces: readonly FontFaceAddress[];
    readonly writing: SessionWriting;
    readonly readOnly: boolean;
    /** The device hasn't the memory to hold all rows with everything that edits need. */
    readonly isTight: boolean;
    /** What the application may use. */
    readonly memoryGiB: number;
    /** How large the canvas will probably be, which the page isn't showing yet. */
    readonly size: WindowSize | undefined;
  }): { readonly viewOnly: boolean };
  addFaces(faces: readonly FontFaceAddress[]): void;
  /** How many bytes decoded pictures may take from now on. */
  setPictureShare(bytes: number): void;
  reload(document: FileOfDocument): number;
  resize(size: WindowSize): void;
  /** How the window looks; `isInverse` where it turns the colors of the canvas over. */
  setDark(dark: boolean, isInverse?: boolean): void;
  pointer(phase: 'down' | 'move', at: PointerAt): PointerAnswer & { readonly reference?: string };
  release(cancelled: boolean): void;
  /** `by` is the name of who saves. */
  save(by: string): SavePayload;
  /** The same for a copy against a crash, which also holds what is being typed: no `saved` follows. */
  copy(by: string, typed: BeingTyped): SavePayload;
  /** As `copy`, of the workbook so many steps away: -1 is that before the last one. */
  away(steps: number, by: string): SteppedDocument | undefined;
  /** `readOnly` tells whether its file can't be changed now. */
  saved(generation: number, readOnly: boolean): void;
  /** What the person looks at. */
  place(): SheetPlace;
  layoutPages(names: PrintedNames): { readonly count: number };
  page(index: number): Scene;
  /** For a PDF. */
  packedPages(indexes: readonly number[]): Uint8Array;
  /** The answer to `decode`; nothing for a picture that can't be shown. */
  decoded(id: number, picture: ImageBitmap | undefined): void;
}

export type HostRequest = keyof HostRequests;

export type ToWorker =
  | { readonly id: number; readonly host: HostRequest; readonly args: readonly unknown[] }
  | {
      readonly id: number;
      readonly action: ActionName;
      readonly args: readonly unknown[];
      /** Other workbooks that it names. */
      readonly linked?: LinkedStep;
    };

export type FromWorker =
  | { readonly id: number; readonly answer: unknown }
  | { readonly id: number; readonly failed: SentError }
  /** Something failed that nobody waits for. */
  | { readonly trouble: SentError }
  | { readonly state: SheetState }
  | { readonly stats: SelectionStats }
  /** Texts ask for these; only a page can look for what the browser doesn't know. */
  | { readonly families: readonly string[] }
  /** Only a page can make pixels of a drawing, or has a large photo made smaller. */
  | { readonly decode: number; readonly picture: string | StoredPicture };

/** An error as it travels; one that a person may read keeps its message. */
export interface SentError {
  readonly message: string;
  readonly forPerson: boolean;
}
