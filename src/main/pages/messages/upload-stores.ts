// The uploads that pages send ahead of saves, sends and moves, and what a save holds once they are put back.
import type { FileContent } from '#core/zip/pieced-file.ts';
import { IPC } from '#shared/channels.ts';
import type { LeftOut, StagedValues } from '#shared/payload.ts';
import type { Messages, Schemes, WindowId } from '#shell/shell.ts';
import { askingWindow } from './asking-window.ts';
import { KeptParts } from './kept-parts.ts';
import { restoreValues } from './staged-values.ts';
import { ByteUploads } from './uploads.ts';

export interface UploadStores {
  readonly saveBytes: ByteUploads;
  readonly workbook: ByteUploads;
  readonly autoRecover: ByteUploads;
  readonly sendFile: ByteUploads;
  readonly move: ByteUploads;
  readonly parts: KeptParts;
  /** The document's tab closed, reloaded or moved, or its page is gone. */
  drop(docId: string): void;
}

/** Answers the upload channels; `ownerOf` tells which window shows a document, `contentOf` what it holds. */
export function answerUploads(
  messages: Pick<Messages, 'answer'>,
  schemes: Pick<Schemes, 'handle' | 'pageAddress'>,
  ownerOf: (docId: string) => WindowId | undefined,
  contentOf: (docId: string) => FileContent | undefined,
): UploadStores {
  const accepts = (docId: string) => {
    const owner = ownerOf(docId);
    return owner !== undefined && owner === askingWindow();
  };
  const stores = {
    saveBytes: new ByteUploads(accepts),
    workbook: new ByteUploads(accepts),
    autoRecover: new ByteUploads(accepts),
    sendFile: new ByteUploads(accepts),
    move: new ByteUploads(accepts),
    parts: new KeptParts(schemes),
  };
  messages.answer(IPC.heldParts, ({ docId, parts }) => {
    const content = accepts(docId) ? contentOf(docId) : undefined;
    return stores.parts.find(docId, content ?? new Uint8Array(), parts);
  });
  messages.answer(IPC.saveBytesChunk, chunk => stores.saveBytes.chunk(chunk));
  messages.answer(IPC.saveWorkbookChunk, chunk => stores.workbook.chunk(chunk));
  messages.answer(IPC.autoRecoverChunk, chunk => stores.autoRecover.chunk(chunk));
  messages.answer(IPC.sendFileChunk, chunk => stores.sendFile.chunk(chunk));
  messages.answer(IPC.moveDocumentChunk, chunk => stores.move.chunk(chunk));
  return { ...stores, drop: docId => Object.values(stores).forEach(store => void store.drop(docId)) };
}

/** What a save request carries, wherever its parts travelled. */
export interface SavedContent {
  readonly bytes?: FileContent;
  readonly workbook?: Uint8Array;
  readonly operations?: readonly unknown[];
}

interface SaveParts extends SavedContent {
  readonly bytes?: Uint8Array;
  readonly docId: string;
  readonly upload?: string;
  readonly leftOut?: LeftOut;
  readonly workbookUpload?: string;
  readonly staged?: StagedValues;
}

/** Puts the parts of a save together again; throws when an upload did not arrive whole. */
export function takeSavedContent(
  stores: UploadStores,
  save: SaveParts,
  uploads: ByteUploads = stores.saveBytes,
): SavedContent {
  const { docId, upload, leftOut, workbookUpload, staged, operations } = save;
  const sent = upload === undefined ? save.bytes : uploads.take(docId, upload);
  const bytes = leftOut && sent ? stores.parts.complete(docId, { ...leftOut, rest: sent }) : sent;
  const workbook = workbookUpload === undefined ? save.workbook : stores.workbook.take(docId, workbookUpload);
  if (staged) restoreValues(operations, staged.values, uploads.take(docId, staged.upload));
  return { ...(bytes && { bytes }), ...(workbook && { workbook }), ...(operations && { operations }) };
}
