// What the person opened or saved last, with what they pinned. Paths in this list count as given by the person,
// so only the main process puts any in.
import { readlink, realpath } from 'node:fs/promises';
import { basename, dirname, join, normalize, resolve, sep } from 'node:path';
import { writeAtomically } from '#main/files/atomic/write.ts';
import { isTextList, readJsonState } from '#main/files/stores/json-state.ts';
import type { RecentDocument } from '#shared/channels/documents/recent.ts';
import type { DocumentKind } from '#shared/documents/documents.ts';
import { fileKindOf, templateKindOf } from '#shared/documents/file-kind.ts';
import { inTime } from '#shell/desktop/in-time.ts';
import { isOffice } from '#types/office-kind.ts';
import { exists, identityOf, namesSameFile } from './same-file.ts';

const longestList = 50;
const mostPins = 50;
const ignoresCase = process.platform === 'win32' || process.platform === 'darwin';

export class RecentDocuments {
  readonly #recentFile: string;
  readonly #pinnedFile: string;
  readonly #tellSystem: (path: string) => void | Promise<void>;
  /** Called after each change of what is shown. */
  changed: () => void = () => {};
  /** One change after the other, in the order asked. */
  #queue: Promise<void> = Promise.resolve();

  constructor(folder: string, tellSystem: (path: string) => void | Promise<void>) {
    this.#recentFile = join(folder, 'recent-documents.json');
    this.#pinnedFile = join(folder, 'pinned-documents.json');
    this.#tellSystem = tellSystem;
  }

  /** Pinned ones first, then the newest; files that are gone are left out as long as they are. */
  async shown(): Promise<readonly RecentDocument[]> {
    await this.#queue;
    const [pinned, recent] = await Promise.all([this.#read(this.#pinnedFile), this.#read(this.#recentFile)]);
    const others = await without(recent, pinned);
    const entries = await Promise.all([
      ...pinned.map(path => shownEntry(path, true)),
      ...others.map(path => shownEntry(path, false)),
    ]);
    return entries.filter(entry => entry !== undefined);
  }

  async holds(path: string): Promise<boolean> {
    await this.#queue;
    const lists = await Promise.all([this.#read(this.#recentFile), this.#read(this.#pinnedFile)]);
    return lists.flat().includes(normalize(path));
  }

  /** Never fails: a list that can't be kept is no reason to stop an open or a save. */
  add(written: string): Promise<void> {
    return this.#change(async () => {
      const path = normalize(written);
      await Promise.resolve(this.#tellSystem(path)).catch(() => {});
      const others = await without(await this.#read(this.#recentFile), [path]);
      await this.#write(this.#recentFile, [path, ...others].slice(0, longestList)).catch(() => {});
    });
  }

  /** Only what stands in Recent can be pinned, and only what is pinned unpinned. */
  setPinned(path: string, pinned: boolean): Promise<void> {
    return this.#change(async () => {
      const [pins, recent] = [await this.#read(this.#pinnedFile), await this.#read(this.#recentFile)];
      if (!(pinned ? recent : pins).includes(path)) return;
      let others = pins.filter(pin => pin !== path);
      if (pinned) {
        const there = await Promise.all(others.map(isReachable));
        others = [...others.filter((_, index) => there[index]), path];
      } else {
        const rest = recent.filter(entry => entry !== path);
        await this.#write(this.#recentFile, [path, ...rest].slice(0, longestList));
      }
      await this.#write(this.#pinnedFile, others.slice(-mostPins));
    });
  }

  /** A file or folder was renamed or moved: entries at or below it follow. */
  moved(movedFrom: string, movedTo: string): Promise<void> {
    return this.#change(async () => {
      const [from, to] = [normalize(movedFrom), normalize(movedTo)];
      const lists = [this.#recentFile, this.#pinnedFile];
      const paths = await Promise.all(lists.map(file => this.#read(file)));
      const exact = paths.flat().some(path => followed(path, from, to, false) !== undefined);
      await Promise.all(
        paths.map(async (list, index) => {
          const moved = await Promise.all(
            list.map(path => followedEntry(path, from, to, ignoresCase && !exact)),
          );
          if (moved.some((path, place) => path !== list[place])) {
            await this.#write(lists[index]!, [...new Set(moved)]);
          }
        }),
      );
    });
  }

  #change(step: () => Promise<void>): Promise<void> {
    const turn = this.#queue.then(step).then(() => this.changed());
    this.#queue = turn.catch(() => {});
    return turn;
  }

  async #read(file: string): Promise<readonly string[]> {
    return (await readJsonState(file, isTextList)) ?? [];
  }

  #write(file: string, paths: readonly string[]): Promise<void> {
    return writeAtomically(file, JSON.stringify(paths));
  }
}

/** The paths that name none of the `taken` files. Those that can't be reached are told apart by their texts. */
async function without(paths: readonly string[], taken: readonly string[]): Promise<readonly string[]> {
  const identities = (list: readonly string[]) =>
    Promise.all(list.map(async path => (await inTime(path, identityOf, undefined)) ?? path));
  const [own, others] = await Promise.all([identities(paths), identities(taken)]);
  return paths.filter((path, at) => !taken.includes(path) && !others.includes(own[at]!));
}

const isReachable = (path: string): Promise<boolean> => inTime(path, exists, false);

async function shownEntry(path: string, pinned: boolean): Promise<RecentDocument | undefined> {
  const kind: DocumentKind = templateKindOf(path) ?? fileKindOf(path);
  if (!isOffice(kind) || !(await isReachable(path))) return undefined;
  return { path, name: basename(path), kind, ...(pinned ? { pinned: true as const } : {}) };
}

function followed(path: string, from: string, to: string, anyCase: boolean): string | undefined {
  const [own, moved] = anyCase ? [path.toLowerCase(), from.toLowerCase()] : [path, from];
  return own === moved || own.startsWith(moved + sep) ? to + path.slice(from.length) : undefined;
}

/** An entry that led to the moved file through a link goes on showing the link where that still leads there. */
async function followedEntry(path: string, from: string, to: string, anyCase: boolean): Promise<string> {
  const direct = followed(path, from, to, anyCase);
  if (direct !== undefined) return direct;
  if (await inTime(path, exists, true)) return path;
  const moved = followed(await ledTo(path), from, to, anyCase);
  if (!moved) return path;
  const throughLink = join(dirname(path), basename(moved));
  return (await namesSameFile(throughLink, moved)) ? throughLink : moved;
}

/** Where a path leads or led: its links are followed also when nothing stands at their end any longer. */
async function ledTo(path: string): Promise<string> {
  const real = await realpath(path).catch(() => undefined);
  if (real !== undefined || dirname(path) === path) return real ?? path;
  const place = join(await ledTo(dirname(path)), basename(path));
  const link = await readlink(place).catch(() => undefined);
  return link === undefined ? place : resolve(dirname(place), link);
}
