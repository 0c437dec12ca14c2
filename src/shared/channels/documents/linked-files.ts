// Channels for files that documents take cells, tables or charts from. The page names them by the address that its
// document has; the main process finds them, asks the person, and reads.
import { event, message, request } from '#shared/channels/channel.ts';
import type { DocumentCopy } from '#shared/channels/media/uploads.ts';

/**
 * `open` in this application, `there` on this machine, `unchecked` on another one, which nobody reached for yet,
 * `missing`, or `nowhere`: the address names no file that this system could have.
 */
export type LinkedFileState = 'open' | 'there' | 'unchecked' | 'missing' | 'nowhere';

/** A workbook's package, with the address by which the document names it; or a sentence that tells why it can't be read. */
export type LinkedContent =
  | { readonly address: string; readonly name: string; readonly bytes: Uint8Array }
  | { readonly error: string };

export interface CopyAsked {
  readonly requestId: string;
  readonly docId: string;
  /** What is being typed, too. */
  readonly withTyped: boolean;
}

export const linkedFileChannels = {
  /** In the order of the addresses. */
  linkedFileStates: request<
    { readonly docId: string; readonly targets: readonly string[] },
    readonly LinkedFileState[]
  >('linked:states'),
  /** The open documents that the addresses name; null for all others. */
  openSources: request<
    { readonly docId: string; readonly targets: readonly string[] },
    readonly (string | null)[]
  >('linked:open-sources'),
  /** The same files as the document names them from where it was saved last: its editor keeps the addresses that it opened. */
  savedAddresses: request<{ readonly docId: string; readonly targets: readonly string[] }, readonly string[]>(
    'linked:saved-addresses',
  ),
  /** How the document names the file of another open one; null while that has none. */
  sourceAddress: request<{ readonly docId: string; readonly source: string }, string | null>(
    'linked:source-address',
  ),
  /**
   * Null when the person doesn't agree. An open workbook counts with its unsaved edits. A name that was just typed means a
   * file beside the document as it lies now.
   */
  readLinkedFile: request<
    { readonly docId: string; readonly target: string; readonly isTyped?: boolean },
    LinkedContent | null
  >('linked:read'),
  /** Null when nothing was chosen. */
  chooseLinkedFile: request<{ readonly docId: string }, LinkedContent | null>('linked:choose'),
  /** The file gets a tab of this application. */
  openLinkedFile: request<{ readonly docId: string; readonly target: string }, void>('linked:open'),

  /** Another document reads this one: its page hands over what it holds now. */
  copyAsked: event<CopyAsked>('linked:copy-asked'),
  copyGiven: message<{ readonly requestId: string; readonly copy?: DocumentCopy }>('linked:copy-given'),
};
