// What runs beside the page in a world of its own, where the page can neither see nor stop it: it tells of focus
// and movement, lets the main process hold a close back, and keeps the browser's own keys and menus away.
import { asksForFile } from '#shared/dialogs.ts';

/** The world's name, and the call in it that reaches the main process. */
export const windowWorld = 'kestro-shell';
export const windowCall = 'tellKestro';

export type WindowNews = 'focus' | 'blur' | 'moved' | 'dropped';

/** Where that world keeps the files that were dropped last. */
export const droppedFiles = 'droppedFiles';

/** Where it keeps the keys that are meant for a question in a window of its own. */
export const typedAhead = 'typedAhead';

export interface TypedKey {
  readonly key: string;
  readonly code: string;
  readonly keyCode: number;
  /** Control, Alt and the like don't go along. */
  readonly shiftKey: boolean;
}

/** As source text, since it runs in the page. */
export const windowScript = `(${watchWindow})(${JSON.stringify(asksForFile)});`;

declare function tellKestro(news: string): void;

function watchWindow(asksForFile: string): void {
  if (window.top !== window || !location.host) return;
  const place = () => [screenX, screenY, outerWidth, outerHeight].join();
  let last = place();
  const look = () => {
    if (place() === last) return;
    last = place();
    tellKestro('moved');
  };
  // Nothing tells of a moved window, but the pointer leaves the title bar afterwards.
  for (const event of ['resize', 'focus', 'blur', 'mouseover']) addEventListener(event, look);
  for (const news of ['focus', 'blur'])
    addEventListener(news, event => event.target === window && tellKestro(news));
  if (document.hasFocus()) tellKestro('focus');
  addEventListener('beforeunload', event => event.preventDefault());

  // The page is inert while a question stands, and marks itself when it asked for the choice of a file.
  const typed: TypedKey[] = [];
  Object.assign(globalThis, { typedAhead: typed });
  const keepAhead = (event: KeyboardEvent) => {
    const page = document.documentElement;
    if (!page.inert && !page.hasAttribute(asksForFile)) {
      typed.length = 0;
      return;
    }
    event.preventDefault();
    event.stopImmediatePropagation();
    const { key, code, keyCode, shiftKey } = event;
    if (!event.ctrlKey && !event.altKey && !event.metaKey) typed.push({ key, code, keyCode, shiftKey });
  };
  addEventListener('keydown', keepAhead, true);

  const isField = (target: EventTarget | null) =>
    target instanceof HTMLElement &&
    (target.isContentEditable || target.matches('textarea, input:not([type=checkbox], [type=radio])'));
  // Added anew while the event is on its way down, so that on its way up the page's handlers come first.
  const afterPage = (type: string, handler: (event: Event) => void) =>
    addEventListener(
      type,
      () => {
        removeEventListener(type, handler);
        addEventListener(type, handler);
      },
      true,
    );
  const keepOut = (event: Event) => {
    if (!(event instanceof KeyboardEvent)) return;
    // It opens the menu of whatever has the keyboard, as the menu key does.
    if (event.shiftKey && event.key === 'F10') return;
    const browserKey = /^F\d+$/.test(event.key) || ((event.ctrlKey || event.metaKey) && !event.altKey);
    const editing = /^([acvxyz]|Arrow.*|Home|End|Backspace|Delete|Insert|Enter|Tab|Control|Meta|Shift)$/i;
    if (browserKey && !editing.test(event.key)) event.preventDefault();
  };
  afterPage('keydown', keepOut);
  afterPage('contextmenu', event => {
    if (!isField(event.target)) event.preventDefault();
  });
  // What the page doesn't take into a document is opened; the browser alone would go to the file's address.
  const holdsFiles = (event: Event): event is DragEvent =>
    event instanceof DragEvent && event.dataTransfer?.types.includes('Files') === true;
  addEventListener('dragover', event => holdsFiles(event) && event.preventDefault());
  afterPage('drop', event => {
    if (event.defaultPrevented || !holdsFiles(event)) return;
    event.preventDefault();
    Object.assign(globalThis, { droppedFiles: [...(event.dataTransfer?.files ?? [])] });
    tellKestro('dropped');
  });
  addEventListener('wheel', event => event.ctrlKey && event.preventDefault(), { passive: false });
}
