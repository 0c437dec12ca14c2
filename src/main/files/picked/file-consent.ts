// Asks before a file is read that something other than the person named: a page, or a link in a document.
import { access } from 'node:fs/promises';
import { basename, dirname } from 'node:path';
import { isOnShare } from '#main/files/on-share.ts';
import type { RecentDocuments } from '#main/files/recent/recent-documents.ts';
import type { Dialogs, WindowId } from '#shell/shell.ts';
import { tr } from '#types/tr.ts';
import type { FileGrants } from './file-grants.ts';

export class FileAccessCancelled extends Error {
  override name = 'FileAccessCancelled';
}

export class FileConsent {
  readonly #grants: FileGrants;
  readonly #recent: RecentDocuments;
  readonly #dialogs: Dialogs;

  constructor(grants: FileGrants, recent: RecentDocuments, dialogs: Dialogs) {
    this.#grants = grants;
    this.#recent = recent;
    this.#dialogs = dialogs;
  }

  /** Whether the person chose, dropped, opened or allowed the file before. */
  async isGiven(path: string): Promise<boolean> {
    return (await this.#grants.holds(path)) || (await this.#recent.holds(path));
  }

  /** The person has just chosen these files. */
  given(paths: readonly string[]): Promise<void> {
    return this.#grants.record(paths);
  }

  /**
   * Passes for a file that was given or is allowed now; else fails with `FileAccessCancelled`, or as reading would.
   * `isContent` says that the document in front takes some of what it shows from there.
   */
  async ask(path: string, window: WindowId, isContent = false): Promise<void> {
    if (await this.isGiven(path)) return;
    // Nobody is asked about a file that isn't there.
    if (!isOnShare(path)) await access(path);
    const answer = await this.#dialogs.message(window, {
      kind: 'question',
      message: tr('Open “{name}”?', { name: basename(path) }),
      detail: isContent
        ? tr('The document takes some of its contents from this file: {path}', { path })
        : tr('Something other than you asked for this file: {path}', { path }),
      buttons: [tr('Open'), tr('Cancel')],
      default: 1,
      cancel: 1,
    });
    if (answer !== 0) throw new FileAccessCancelled(`${path} was not allowed`);
    await this.#grants.record([path]);
  }

  /** Asks once for all that wasn't given yet. Answers which of the files are there and may be read. */
  async askAll(paths: readonly string[], window: WindowId): Promise<readonly string[]> {
    const isThere = await Promise.all(
      paths.map(path => isOnShare(path) || access(path).then(yes, () => false)),
    );
    const there = paths.filter((_, at) => isThere[at]);
    const isGiven = await Promise.all(there.map(path => this.isGiven(path)));
    const open = there.filter((_, at) => !isGiven[at]);
    if (open.length === 0) return there;
    const answer = await this.#dialogs.message(window, {
      kind: 'question',
      message:
        open.length === 1
          ? tr('Open “{name}”?', { name: basename(open[0]!) })
          : tr('Open {count} pictures?', { count: open.length }),
      detail: tr('The letters show pictures from here: {folders}', {
        folders: [...new Set(open.map(path => dirname(path)))].join(', '),
      }),
      buttons: [tr('Open'), tr('Cancel')],
      default: 1,
      cancel: 1,
    });
    if (answer !== 0) return there.filter((_, at) => isGiven[at]);
    await this.#grants.record(open);
    return there;
  }
}

const yes = () => true;
