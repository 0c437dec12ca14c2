// Questions in small windows of their own. Their page is the application's, and only the main process speaks to
// it, so no document can draw a question or press its buttons.
import { basename, dirname } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { ChooserAnswer, MessageBox, OpenBox, SaveBox } from '#shared/dialogs.ts';
import type { BrowserWindows } from '#shell/chromium/browser-windows.ts';
import type { PageWindow } from '#shell/chromium/page-window.ts';
import { folderOf } from '#shell/desktop/folders.ts';
import type { Bounds, Dialogs, WindowId } from '#shell/shell.ts';
import { tr } from '#types/tr.ts';
import { type Choice, chooseFiles, forDocuments, purposeOf } from './file-choice.ts';

const messageSize = { width: 460, height: 190 };
const chooserSize = { width: 860, height: 560 };

/** How long a question waits for the page that it covers. */
const busyPageMs = 500;

type Size = Pick<Bounds, 'width' | 'height'>;

export class WindowDialogs implements Dialogs {
  readonly #windows: BrowserWindows;
  readonly #address: string;
  /** Where files were chosen last: a new document isn't saved among pictures because one was put into it. */
  readonly #lastFolders = new Map<string, string>();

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
      newestFirst: box.newestFirst ?? false,
    };
    return (await this.#chooseIn(window, choice, box.folder, '', box.folder === undefined)) ?? [];
  }

  async save(window: WindowId | undefined, box: SaveBox): Promise<string | undefined> {
    const choice: Choice = {
      mode: 'save',
      title: box.title ?? tr('Save As'),
      button: tr('Save'),
      several: false,
      filters: box.filters ?? [],
      endings: box.endings,
    };
    const proposed = box.path ?? '';
    const folder = dirname(proposed) === '.' ? undefined : dirname(proposed);
    return (await this.#chooseIn(window, choice, folder, basename(proposed)))?.[0];
  }

  /** Folders that the application offers itself, such as that of earlier versions, aren't where people work. */
  async #chooseIn(
    window: WindowId | undefined,
    choice: Choice,
    start: string | undefined,
    name: string,
    remembers = true,
  ) {
    const purpose = purposeOf(choice);
    const folder =
      start ?? this.#lastFolders.get(purpose) ?? this.#lastFolders.get(forDocuments) ?? folderOf('documents');
    const paths = await this.#during(window, chooserSize, page => {
      this.#handKeys(window, page).catch(() => undefined);
      const chooser = {
        choose: (state: unknown) => ask<ChooserAnswer>(page, 'choose', state),
        message: (box: MessageBox) => ask<number>(page, 'message', box),
      };
      return chooseFiles(chooser, choice, { folder, name });
    });
    if (paths && remembers)
      this.#lastFolders.set(purpose, choice.mode === 'folder' ? paths[0] : dirname(paths[0]));
    return paths;
  }

  /** What is typed before the new window surely has the keyboard is meant for it: mostly a file's name. */
  async #handKeys(from: WindowId | undefined, to: PageWindow): Promise<void> {
    for (let times = 0; times < 20 && from !== undefined && this.#windows.exists(from); times++) {
      const isDrawn = await to.evaluate(`document.querySelector('main') !== null`);
      if (isDrawn) await this.#windows.page(from).handKeysTo(to);
      await sleep(100);
    }
  }

  /** Opens the small window over its parent, which takes no input meanwhile; nothing when it gets closed. */
  async #during<Answer>(
    parent: WindowId | undefined,
    size: Size,
    work: (page: PageWindow) => Promise<Answer>,
  ): Promise<Answer | undefined> {
    const over = parent !== undefined && this.#windows.exists(parent) ? parent : undefined;
    await this.#setInert(over, true);
    try {
      const place = over === undefined ? undefined : (await this.#windows.bounds(over)).bounds;
      const bounds = centered(size, place);
      const id = await this.#windows.openDialog({ address: this.#address, parent: over, bounds });
      return await this.#answered(id, over, work);
    } finally {
      await this.#setInert(over, false);
      if (over !== undefined && this.#windows.exists(over)) await this.#windows.bringToFront(over);
    }
  }

  async #answered<Answer>(
    dialog: WindowId,
    over: WindowId | undefined,
    work: (page: PageWindow) => Promise<Answer>,
  ): Promise<Answer | undefined> {
    const dismissed = Promise.withResolvers<undefined>();
    const endings = [
      this.#windows.closed(window => window === dialog && dismissed.resolve(undefined)),
      // A click on the window behind shows the question again.
      this.#windows.focused(window => {
        if (window === over && this.#windows.exists(dialog))
          this.#windows.bringToFront(dialog).catch(() => undefined);
      }),
    ];
    try {
      const answer = work(this.#windows.page(dialog));
      // A closed window may also end the work with an error, which nobody needs then.
      answer.catch(() => undefined);
      return await Promise.race([answer, dismissed.promise]);
    } catch (error) {
      if (this.#windows.exists(dialog)) throw error;
      return undefined;
    } finally {
      for (const end of endings) end();
      if (this.#windows.exists(dialog)) await this.#windows.destroy(dialog);
    }
  }

  /** A busy page does it when it gets to it: its question doesn't wait for that. */
  async #setInert(window: WindowId | undefined, inert: boolean): Promise<void> {
    if (window === undefined || !this.#windows.exists(window)) return;
    const page = this.#windows.page(window);
    if (page.isCrashed) return;
    const isSet = page.setInert(inert).catch(() => undefined);
    await Promise.race([isSet, sleep(busyPageMs)]);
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
