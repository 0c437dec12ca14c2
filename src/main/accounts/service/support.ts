// Messages to support. A page writes them; the main process says which application it is, and alone sends the bytes of
// files, to the addresses that the service named for them.
import { arch, platform, release } from 'node:os';
import type { SupportMessage } from '#shared/channels/agent/account.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import type { AccountSession } from './account-session.ts';
import { askService, KestroUnreachableError, refusalOf } from './backend.ts';

/**
 * As many addresses can wait for their files at one time; `rememberUpload` drops the longest
 * waiting beyond that.
 */
export const MAX_PENDING_UPLOADS = 20;
const ticketMs = 30_000;
const uploadMs = 5 * 60_000;

type Fields = Readonly<Record<string, unknown>>;
/**
 * To `typeof` a list is an object too. It is ruled out here, so a `context` that is a list counts
 * as none.
 */
const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

export interface DesktopFacts {
  readonly appVersion: string;
  readonly os: string;
}

/** What a page says of itself doesn't count. */
export function stampDesktopContext(body: unknown, { appVersion, os }: DesktopFacts): unknown {
  if (!isRecord(body)) return body;
  const context = isRecord(body.context) ? body.context : {};
  // Later keys win: other fields of the page's context stay, while its `surface`, `appVersion` and
  // `os` are overwritten.
  return { ...body, context: { ...context, surface: 'desktop', appVersion, os } };
}

/**
 * `status` is the HTTP status when a server refused, 400 for an upload that isn't registered, and
 * 0 when no answer came.
 */
export type UploadResult =
  | { readonly ok: true }
  | { readonly ok: false; readonly code: string; readonly message: string; readonly status: number };

interface PendingUpload {
  readonly uploadUrl: string;
  readonly headers: Readonly<Record<string, string>>;
}

/**
 * An entry in `#pending` stands for a file that is still to come. `rememberUpload` adds it,
 * `supportPutAttachment` removes it after a success, and `send` reads from it what a repeated
 * message still has to bring.
 */
export class Support {
  readonly #session: AccountSession;
  readonly #appVersion: string;
  readonly #pending = new Map<string, PendingUpload>();
  /** The last message, while it lacks some of its files. */
  #partly:
    | (Pick<SupportMessage, 'subject' | 'message'> & { readonly uploads: ReadonlyMap<string, unknown> })
    | undefined;

  constructor(session: AccountSession, appVersion: string) {
    this.#session = session;
    this.#appVersion = appVersion;
  }

  /** Registers the address for one file; the oldest ones make way. */
  rememberUpload(payload: unknown): void {
    const { attachmentId, uploadUrl, headers } = isRecord(payload) ? payload : ({} as Fields);
    if (typeof attachmentId !== 'string' || typeof uploadUrl !== 'string') return;
    if (!uploadUrl.startsWith('https://')) return;
    const named = Object.entries(isRecord(headers) ? headers : {}).map(([name, value]) => [
      name,
      String(value),
    ]);
    // `set` on an existing key would keep its old place in the Map. Deleting it first makes a
    // renewed address the newest, the last to make way.
    this.#pending.delete(attachmentId);
    this.#pending.set(attachmentId, { uploadUrl, headers: Object.fromEntries(named) });
    // A Map gives its keys in order of insertion, so the oldest go first. With 21 entries one is
    // removed, and the loop stops at 20.
    for (const id of this.#pending.keys()) {
      if (this.#pending.size <= MAX_PENDING_UPLOADS) break;
      this.#pending.delete(id);
    }
  }

  /** Never fails. What wasn't sent can be sent again; each file goes once. */
  async supportPutAttachment(attachmentId: unknown, bytes: unknown): Promise<UploadResult> {
    const upload = this.#pending.get(attachmentId as string);
    if (!upload || !(bytes instanceof Uint8Array))
      return failure('invalid_attachment', 'This upload is not registered.', 400);
    const { uploadUrl, headers } = upload;
    try {
      const signal = AbortSignal.timeout(uploadMs);
      const answer = await fetch(uploadUrl, { method: 'PUT', headers, body: new Uint8Array(bytes), signal });
      // Only the status matters; cancelling the unread body lets go of the connection.
      await answer.body?.cancel();
      if (!answer.ok) return failure('internal', `Upload failed (${answer.status})`, answer.status);
    } catch {
      return failure('upload_network', 'Upload blocked or network error', 0);
    }
    // Reached only after a success. A refusal or a network failure leaves the entry, so the same
    // id can be tried again.
    this.#pending.delete(attachmentId as string);
    return { ok: true };
  }

  /** Settles when the message and its files are there. The same message again brings only the files that it lacks. */
  async send(letter: SupportMessage): Promise<void> {
    const { subject, message, files } = letter;
    const known = this.#partly;
    const isSame = known?.subject === subject && known.message === message;
    const uploads = isSame && files.every(file => known.uploads.has(keyOf(file)));
    const ids = uploads ? known.uploads : await this.#write(letter);
    // A new ticket needs all its files. A repeated one takes those whose ids are still pending: if
    // a.txt arrived and b.txt failed, only b.txt.
    const missing = files.filter(file => !uploads || this.#pending.has(String(ids.get(keyOf(file)))));
    // The uploads run side by side. Each settles with a result instead of rejecting, so one
    // failure doesn't cut off the others.
    const results = await Promise.all(
      missing.map(file => this.supportPutAttachment(ids.get(keyOf(file)), file.bytes)),
    );
    const lost = missing.filter((_, at) => !results[at]!.ok).map(({ name }) => name);
    // This is set before the error is thrown, because the next `send` compares itself with it.
    // Once nothing is lost it is cleared, and the same text then makes a new ticket.
    this.#partly = lost.length > 0 ? { subject, message, uploads: ids } : undefined;
    if (lost.length > 0)
      throw new UserFacingError(
        tr('The message was sent, but not these files: {names}.', { names: lost.join(', ') }),
      );
  }

  /** Gives the places for its files, by their keys. */
  async #write({ subject, message, files }: SupportMessage): Promise<ReadonlyMap<string, unknown>> {
    const token = await this.#session.backendAccessToken();
    const { target } = this.#session;
    if (!token || !target) throw new UserFacingError(tr('Sign in to kestro to write to support.'));
    const attachments = files.map(({ name, bytes }) => ({ name, sizeBytes: bytes.length }));
    const os = `${platform()} ${release()} ${arch()}`;
    const facts = { appVersion: this.#appVersion, os };
    const { ok, status, body } = await askService('/desktop/support/tickets', target.apiUrl, {
      method: 'POST',
      token,
      body: stampDesktopContext({ subject, message, attachments }, facts),
      timeoutMs: ticketMs,
    });
    // A failure of the service itself counts as out of reach. Other refusals are told in the
    // service's own words where it gives some.
    if (status >= 500) throw new KestroUnreachableError();
    if (!ok)
      throw new UserFacingError(
        refusalOf(body).error ?? tr('The message was not taken ({status}).', { status }),
      );
    const uploads = isRecord(body) && Array.isArray(body.attachments) ? body.attachments : [];
    for (const upload of uploads) this.rememberUpload(upload);
    return new Map(files.map((file, at) => [keyOf(file), uploads[at]?.attachmentId]));
  }
}

/**
 * Name and length make the key, as in “a.txt 3” for three bytes; the content isn't part of it.
 */
const keyOf = ({ name, bytes }: SupportMessage['files'][number]) => `${name} ${bytes.length}`;

const failure = (code: string, message: string, status: number): UploadResult => ({
  ok: false,
  code,
  message,
  status,
});
