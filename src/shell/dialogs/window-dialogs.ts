// Questions in small windows of their own. Their page is the application's, and only the main process speaks to
// it, so no document can draw a question or press its buttons.
import { existsSync } from 'node:fs';
import { mkdir, stat } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { ChooserAnswer, ChooserState, MessageBox, OpenBox, SaveBox } from '#shared/dialogs.ts';
import type { BrowserWindows } from '#shell/chromium/browser-windows.ts';
import type { PageWindow } from '#shell/chromium/page-window.ts';
import { folderOf } from '#shell/desktop/folders.ts';
import { inTime } from '#shell/desktop/in-time.ts';
import type { Bounds, Dialogs, WindowId } from '#shell/shell.ts';
import { tr } from '#types/tr.ts';
import { existingFile, foldersAbove, listFolder, namedFile, within } from './folder-listing.ts';

const messageSize = { width: 460, height: 190 };
const chooserSize = { width: 860, height: 560 };

type Chosen = Extract<ChooserAnswer, { chosen: unknown }>;
type Size = Pick<Bounds, 'width' | 'height'>;
type Choice = Pick<ChooserState, 'mode' | 'title' | 'button' | 'several' | 'filters'>;

export class WindowDialogs implements Dialogs {
  readonly #windows: BrowserWindows;
  readonly #address: string;
  #lastFolder: string | undefined;

  /** `address` is the page that draws all questions. */
  constructor(windows: BrowserWindows, address: string) {
    this.#windows = windows;
    this.#address = address;
  }

  async message(window: WindowId | undefined, box: MessageBox): Promise<number> {
    const pressed = await this.#during(window, messageSize, async page => {
      const answer = ask<number>(page, 'message', box);
      answer.catch(() => undefined);
      await showWhole(page);
      return answer;
    });
    return pressed ?? box.cancel ?? box.buttons.length - 1;
  }

  async open(window: WindowId | undefined, box: OpenBox): Promise<readonly string[]> {
    const choice: Choice = {
      mode: box.folders ? 'folder' : 'open',
      title: box.title ?? (box.folders ? tr('Choose Folder') : tr('Open')),
      button: box.button ?? (box.folders ? tr('Choose') : tr('Open')),
      several: box.several ?? false,
      filters: box.filters ?? [],
    };
    const start = box.folder ?? this.#lastFolder ?? folderOf('documents');
    return (await this.#chooseIn(window, choice, start, '')) ?? [];
  }

  async save(window: WindowId | undefined, box: SaveBox): Promise<string | undefined> {
    const choice: Choice = {
      mode: 'save',
      title: box.title ?? tr('Save As'),
      button: tr('Save'),
      several: false,
      filters: box.filters ?? [],
    };
    const proposed = box.path ?? '';
    const start = dirname(proposed) === '.' ? (this.#lastFolder ?? folderOf('documents')) : dirname(proposed);
    return (await this.#chooseIn(window, choice, start, basename(proposed)))?.[0];
  }

  /** A file's name is often typed before there is a window for it: what comes meanwhile goes there. */
  async #chooseIn(window: WindowId | undefined, choice: Choice, start: string, proposed: string) {
    await this.#setInert(window, true);
    try {
      return await this.#during(window, chooserSize, page => {
        this.#handKeys(window, page).catch(() => undefined);
        return this.#choose(page, choice, start, proposed);
      });
    } finally {
      await this.#setInert(window, false);
    }
  }

  /** Until the new window surely has the keyboard. */
  async #handKeys(from: WindowId | undefined, to: PageWindow): Promise<void> {
    for (let times = 0; times < 20 && from !== undefined && this.#windows.exists(from); times++) {
      const isDrawn = await to.evaluate(`document.querySelector('main') !== null`);
      if (isDrawn) await this.#windows.page(from).handKeysTo(to);
      await sleep(100);
    }
  }

  /** Shows the folder, goes where the person goes, and answers what was chosen; nothing when dismissed. */
  async #choose(page: PageWindow, choice: Choice, start: string, proposed: string) {
    let folder = await nearestFolder(start);
    let name = proposed;
    let filter = Math.max(
      0,
      choice.filters.findIndex(({ extensions }) => extensions.some(e => name.endsWith(`.${e}`))),
    );
    let problem: string | undefined;
    for (;;) {
      const state = await stateOf(choice, folder, name, filter, problem);
      const answer = await ask<ChooserAnswer>(page, 'choose', state);
      problem = undefined;
      if ('dismissed' in answer) return undefined;
      name = 'chosen' in answer ? (answer.chosen[0] ?? name) : (answer.name ?? name);
      filter = answer.filter ?? filter;
      try {
        if ('newFolder' in answer) {
          const made = join(folder, answer.newFolder);
          await mkdir(made);
          folder = made;
        } else if ('go' in answer) {
          await listFolder(answer.go, undefined, true);
          folder = answer.go;
        } else {
          const settled = await this.#settle(page, choice, folder, answer);
          if (settled.folder !== undefined) folder = settled.folder;
          else if (settled.paths) return settled.paths;
        }
      } catch (error) {
        problem = reasonOf(error);
      }
    }
  }

  /** A chosen folder is gone into; files come back, after the question whether to overwrite one. */
  async #settle(page: PageWindow, choice: Choice, folder: string, answer: Chosen) {
    const filter = choice.filters[answer.filter];
    const saving = choice.mode === 'save';
    const fileOf = saving ? namedFile : existingFile;
    const paths = await Promise.all(answer.chosen.map(name => fileOf(folder, name, filter)));
    const [first] = paths;
    const found = await stat(first).catch(() => undefined);
    if (found?.isDirectory() && choice.mode !== 'folder') return { folder: first };
    if (!saving && !found) throw Object.assign(new Error(first), { code: 'ENOENT' });
    if (saving && found && !(await this.#mayOverwrite(page, first))) return { paths: undefined };
    if (saving && !(await stat(dirname(first)).catch(() => undefined)))
      throw Object.assign(new Error(), { code: 'ENOENT' });
    this.#lastFolder = choice.mode === 'folder' ? first : dirname(first);
    return { paths };
  }

  async #mayOverwrite(page: PageWindow, path: string): Promise<boolean> {
    const box: MessageBox = {
      kind: 'warning',
      message: tr('“{name}” already exists. Do you want to replace it?', { name: basename(path) }),
      detail: tr('Replacing it overwrites its current contents.'),
      buttons: [tr('Cancel'), tr('Replace')],
      default: 0,
      cancel: 0,
    };
    return (await ask<number>(page, 'message', box)) === 1;
  }

  /** Opens the small window over its parent, which takes no input meanwhile; nothing when it gets closed. */
  async #during<Answer>(
    parent: WindowId | undefined,
    size: Size,
    work: (page: PageWindow) => Promise<Answer>,
  ): Promise<Answer | undefined> {
    const over = parent !== undefined && this.#windows.exists(parent) ? parent : undefined;
    const place = over === undefined ? undefined : (await this.#windows.bounds(over)).bounds;
    const id = await this.#windows.openDialog({
      address: this.#address,
      parent: over,
      bounds: centered(size, place),
    });
    const release = over === undefined ? () => undefined : await this.#hold(over, id);
    const dismissed = new Promise<undefined>(closed => {
      const stop = this.#windows.closed(window => {
        if (window !== id) return;
        stop();
        closed(undefined);
      });
    });
    try {
      const answer = work(this.#windows.page(id));
      // A closed window may also end the work with an error, which nobody needs then.
      answer.catch(() => undefined);
      return await Promise.race([answer, dismissed]);
    } catch (error) {
      if (this.#windows.exists(id)) throw error;
      return undefined;
    } finally {
      release();
      if (this.#windows.exists(id)) await this.#windows.destroy(id);
      if (over !== undefined && this.#windows.exists(over)) await this.#windows.bringToFront(over);
    }
  }

  /** While the question stands, the window behind takes no input, and a click on it shows the question again. */
  async #hold(window: WindowId, dialog: WindowId): Promise<() => void> {
    const stop = this.#windows.focused(focused => {
      if (focused === window && this.#windows.exists(dialog))
        this.#windows.bringToFront(dialog).catch(() => undefined);
    });
    void this.#setInert(window, true);
    return () => {
      stop();
      void this.#setInert(window, false);
    };
  }

  async #setInert(window: WindowId | undefined, inert: boolean): Promise<void> {
    if (window === undefined || !this.#windows.exists(window)) return;
    await this.#windows
      .page(window)
      .setInert(inert)
      .catch(() => undefined);
  }
}

/** Long questions get a higher window. */
async function showWhole(page: PageWindow): Promise<void> {
  const height = Number(await page.evaluate('kestroDialog.height()', true));
  const { bounds } = await page.bounds();
  if (height > bounds.height) await page.place({ bounds: { ...bounds, height } });
}

function ask<Answer>(page: PageWindow, question: 'message' | 'choose', box: unknown): Promise<Answer> {
  return page.evaluate(`kestroDialog.${question}(${JSON.stringify(box)})`, true) as Promise<Answer>;
}

function centered(size: Size, over: Bounds = { x: 0, y: 0, width: 1280, height: 800 }): Bounds {
  const x = over.x + Math.max(0, Math.round((over.width - size.width) / 2));
  return { ...size, x, y: over.y + Math.max(0, Math.round((over.height - size.height) / 3)) };
}

async function nearestFolder(path: string): Promise<string> {
  if (dirname(path) === path) return path;
  const isFolder = () =>
    stat(path).then(
      found => found.isDirectory(),
      () => false,
    );
  return (await inTime(within(path), isFolder, false)) ? path : nearestFolder(dirname(path));
}

async function stateOf(
  choice: Choice,
  folder: string,
  name: string,
  filter: number,
  problem: string | undefined,
): Promise<ChooserState> {
  let unlisted: string | undefined;
  const entries = await listFolder(folder, choice.filters[filter], choice.mode === 'folder').catch(error => {
    unlisted = reasonOf(error);
    return [];
  });
  const places = (['home', 'documents', 'downloads', 'pictures'] as const).map(folderOf).filter(existsSync);
  return {
    ...choice,
    folder,
    above: foldersAbove(folder),
    places: [...new Set(places)].map(path => ({ name: basename(path) || path, path })),
    entries,
    filter,
    name,
    problem: problem ?? unlisted,
  };
}

function reasonOf(error: unknown): string {
  const { code, message } = error as NodeJS.ErrnoException;
  if (code === 'ENOENT') return tr('There is no such file or folder.');
  if (code === 'ETIMEDOUT') return tr('This folder doesn’t answer. Check that its drive is connected.');
  if (code === 'EEXIST') return tr('There is already a file or folder of that name.');
  if (code === 'EACCES' || code === 'EPERM') return tr('You may not open or change this folder.');
  return message;
}
