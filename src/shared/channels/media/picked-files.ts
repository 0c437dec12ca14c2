// Channels for files that a person picks to insert. The page never names a path: the main process asks with its
// own dialogs and hands over what was chosen.
import { request } from '#shared/channels/channel.ts';

export type PickedFile =
  | { readonly name: string; readonly type: string; readonly bytes: Uint8Array }
  | { readonly error: 'unsupported' | 'tooLarge' | 'failed' };

/** A text file, with the path by which a workbook names it, or a sentence that tells why it can't be read. */
export type SourceText = { readonly path: string } & (
  | { readonly name: string; readonly bytes: Uint8Array }
  | { readonly error: string }
);

export const pickedFileChannels = {
  /** `accept` as in a file input. Each ticket gives one picture, once. */
  choosePictures: request<
    { readonly accept?: string; readonly several?: boolean },
    readonly { readonly ticket: string; readonly name: string }[]
  >('picked:pictures'),
  /** Tickets for the pictures that letters name, in the order of `targets`; null for what isn't there or isn't allowed. */
  namedPictures: request<
    { readonly docId: string; readonly targets: readonly string[] },
    readonly ({ readonly ticket: string; readonly name: string } | null)[]
  >('picked:named-pictures'),
  readPickedPicture: request<{ readonly ticket: string }, PickedFile | null>('picked:picture'),
  /** The picture file that was copied in the file manager, or null. */
  pastedPictureFile: request<void, PickedFile | null>('picked:pasted'),
  /** So many files that the browser can't paste them in reasonable time. */
  manyFilesCopied: request<void, boolean>('picked:many-copied'),
  /** A Word document whose text goes into this one. */
  chooseInsertFile: request<
    void,
    { readonly name: string; readonly bytes: Uint8Array } | { readonly error: string } | null
  >('picked:insert-file'),
  /** A file of any kind, which a document is to hold. */
  chooseFileToEmbed: request<
    void,
    { readonly name: string; readonly bytes: Uint8Array } | { readonly error: string } | null
  >('picked:embed-file'),
  /** A list of recipients: a workbook, a document with a table, or delimited text. */
  chooseRecipients: request<
    { readonly docId: string },
    | { readonly name: string; readonly path: string; readonly bytes: Uint8Array }
    | { readonly error: string }
    | null
  >('picked:recipients'),
  /** The data that a document's saved mail merge names by `target`; null when there is none to show. */
  readMailMergeSource: request<
    { readonly docId: string; readonly target: string },
    { readonly name: string; readonly bytes: Uint8Array } | null
  >('picked:mail-merge'),
  /** A text file whose fields go into a sheet, or a workbook for a chart; null when nothing was chosen. */
  chooseSourceText: request<{ readonly docId: string }, SourceText | null>('picked:source-text'),
  /** The text file that a workbook names by `target`; null when the person doesn't want it to be read. */
  readSourceText: request<{ readonly docId: string; readonly target: string }, SourceText | 'missing' | null>(
    'picked:named-text',
  ),
};
