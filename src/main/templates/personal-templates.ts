// The folder of the person's own templates, as it was last read.
import { type FSWatcher, watch } from 'node:fs';
import { mkdir, readdir, rmdir, stat } from 'node:fs/promises';
import { basename, dirname, extname, join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import { stampOf } from '#main/documents/registry/file-stamp.ts';
import type { TemplateEntry } from '#shared/channels/documents/templates.ts';
import { templateKindOf } from '#shared/documents/file-kind.ts';
import { isOffice } from '#types/office-kind.ts';

const quietMs = 250;

/** The templates in a folder by name; nothing for a folder that can't be listed. */
export async function readTemplates(folder: string): Promise<readonly TemplateEntry[] | null> {
  const names = await readdir(folder).catch(() => null);
  if (names === null) return null;
  const entries = await Promise.all(
    names.filter(name => !/^(?:\.|~\$)/.test(name)).map(name => entryAt(join(folder, name))),
  );
  return entries
    .filter(entry => entry !== undefined)
    .sort((a, b) => a.name.localeCompare(b.name, undefined, { sensitivity: 'base' }));
}

async function entryAt(path: string): Promise<TemplateEntry | undefined> {
  const kind = templateKindOf(path);
  if (!kind || !isOffice(kind)) return undefined;
  const file = await stat(path, { bigint: true }).catch(() => undefined);
  if (!file?.isFile()) return undefined;
  return { path, name: basename(path, extname(path)), kind, version: stampOf(file) };
}

export class PersonalTemplates {
  readonly folder: string;
  /** Called when another reading gave something else. */
  changed: () => void = () => {};
  #entries: readonly TemplateEntry[] = [];
  #watcher: FSWatcher | undefined;
  #timer: NodeJS.Timeout | undefined;

  constructor(folder: string) {
    this.folder = folder;
  }

  /** As last read: nothing is looked up for it. */
  list(): readonly TemplateEntry[] {
    return this.#entries;
  }

  /** Reads the folder again, and follows it from then on. */
  async refresh(): Promise<readonly TemplateEntry[]> {
    const entries = (await readTemplates(this.folder)) ?? [];
    this.#follow();
    if (!isDeepStrictEqual(entries, this.#entries)) {
      this.#entries = entries;
      this.changed();
    }
    return entries;
  }

  /** As `makeFolder`, for a question about a file's place; where that lies elsewhere, `drop` leaves nothing behind. */
  async offerFolder(): Promise<{ readonly folder: string; drop(): Promise<void> }> {
    const made = await mkdir(this.folder, { recursive: true });
    const drop = async () => {
      if (made === undefined) return;
      for (let folder = this.folder; folder.startsWith(made); folder = dirname(folder))
        // Somebody may have put something there meanwhile.
        if (
          !(await rmdir(folder).then(
            () => true,
            () => false,
          ))
        )
          return;
    };
    return { folder: this.folder, drop };
  }

  /** The folder, which stands from now on. */
  async makeFolder(): Promise<string> {
    await mkdir(this.folder, { recursive: true });
    return this.folder;
  }

  #follow(): void {
    if (this.#watcher) return;
    const readSoon = () => {
      clearTimeout(this.#timer);
      this.#timer = setTimeout(() => void this.refresh(), quietMs).unref();
    };
    const stop = () => {
      this.#watcher?.close();
      this.#watcher = undefined;
    };
    try {
      this.#watcher = watch(this.folder, { persistent: false }, readSoon).on('error', stop);
    } catch {
      // It isn't there yet, or can't be watched: the reading when a window comes to the front remains.
    }
  }
}
