// What the application asks of the desktop: the one interface between the main process and whatever shows
// windows on this machine. Each facility is a small interface, so that a test hands in just what is used.

import type { PageInput } from '#shared/agent/web-input.ts';
import type { EventChannel, MessageChannel, RequestChannel } from '#shared/channels/channel.ts';
import type { MessageBox, OpenBox, SaveBox } from '#shared/dialogs.ts';
import type { MenuItem as MenuRecord } from '#shared/menu.ts';

/** The window's page; the window's menu, uploads, prompts and documents are keyed by it. */
export type WindowId = number;

/** Calls `handler` at each event, until the answered call is made. */
export type Subscribe<Event = void> = (handler: (event: Event) => void) => () => void;

export interface Bounds {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

/** Questions that no page can draw or answer. No window means that the question is the whole application's. */
export interface Dialogs {
  /** Answers the place of the pressed button; dismissing gives `cancel`. */
  message(window: WindowId | undefined, box: MessageBox): Promise<number>;
  /** No paths when dismissed. */
  open(window: WindowId | undefined, box: OpenBox): Promise<readonly string[]>;
  /** The person has already agreed to overwrite the very path that comes back, and no other. */
  save(window: WindowId | undefined, box: SaveBox): Promise<string | undefined>;
}

/** Who sent a message: compared by the guards before anything is read of it. */
export interface Sender {
  readonly window: WindowId;
  readonly isMainFrame: boolean;
  /** The frame's address, without its fragment. */
  readonly frameAddress: string;
}

export interface Messages {
  /** One handler for each channel; a second one is a mistake and throws. */
  answer<Question, Answer>(
    channel: RequestChannel<Question, Answer>,
    handler: (question: Question, sender: Sender) => Answer | Promise<Answer>,
  ): void;
  listen<Message>(
    channel: MessageChannel<Message>,
    handler: (message: Message, sender: Sender) => void,
  ): void;
  /** Answers a page that waits for the text without doing anything else; a failure gives an empty text. */
  answerRead(channel: string, handler: (sender: Sender) => string | Promise<string>): void;
  /** Reaches the page that the window shows now; nothing happens when none listens. */
  send<Message>(window: WindowId, channel: EventChannel<Message>, message: Message): void;
  /** The window's page has opened its line, after each load. */
  readonly connected: Subscribe<WindowId>;
  /** A private two-way road to the window's page; the page finds it by its name. */
  openPort(window: WindowId, name: string): Port;
}

export interface Port {
  send(value: unknown): void;
  readonly received: Subscribe<unknown>;
  readonly closed: Subscribe;
  close(): void;
}

export interface Application {
  readonly version: string;
  /** Such as `de-AT`, as the desktop's settings say. */
  readonly languageTag: string;
  folder(name: 'data' | 'temporary' | 'home' | 'documents' | 'pictures' | 'downloads'): string;
  /** Asks the handlers of `holdQuit` first. */
  quit(): Promise<void>;
  /** Each handler may hold the quit back by answering `false`. */
  holdQuit(handler: () => boolean | Promise<boolean>): void;
  /** The last duties; the process ends when all have settled. */
  beforeExit(handler: () => void | Promise<void>): void;
  /** Another start of the application handed over what it was asked. */
  readonly anotherLaunch: Subscribe<Launch>;
}

export interface Launch {
  readonly arguments: readonly string[];
  readonly folder: string;
  /** The same launch handed over before, so nothing new is asked. */
  readonly repeated?: boolean;
}

export interface WindowRequest {
  /** An address of the application's own scheme. */
  readonly address: string;
  readonly title?: string;
  readonly bounds?: Bounds;
  /** Closes with it, and stands before it. */
  readonly parent?: WindowId;
  /** Texts that the page finds in its `PageStart`. */
  readonly arguments?: readonly string[];
  /** Called before the page loads, so that its first messages find the window known. */
  readonly made?: (window: WindowId) => void;
}

export type WindowState = 'normal' | 'minimized' | 'maximized' | 'fullscreen';

export interface Windows {
  /** Answers once the page's document is ready. */
  open(request: WindowRequest): Promise<WindowId>;
  exists(window: WindowId): boolean;
  /** Closes as a person would: handlers of `holdClose` are asked. */
  close(window: WindowId): Promise<void>;
  /** Closes unasked. */
  destroy(window: WindowId): Promise<void>;
  bringToFront(window: WindowId): Promise<void>;
  bounds(window: WindowId): Promise<{ readonly bounds: Bounds; readonly state: WindowState }>;
  place(window: WindowId, to: { readonly bounds?: Bounds; readonly state?: WindowState }): Promise<void>;
  load(window: WindowId, address: string): Promise<void>;
  /** Runs code beside the window's page, which shares its document and storage; answers what it yields. */
  run(window: WindowId, code: string): Promise<unknown>;
  /** Each handler may keep the window open by answering `false`; the window stays as it is meanwhile. */
  holdClose(handler: (window: WindowId) => boolean | Promise<boolean>): void;
  readonly closed: Subscribe<WindowId>;
  readonly focused: Subscribe<WindowId>;
  readonly blurred: Subscribe<WindowId>;
  readonly movedOrResized: Subscribe<WindowId>;
  /** The main frame starts another document. */
  readonly navigates: Subscribe<WindowId>;
  /** The page wants to show an address elsewhere, or in a window of its own; it stays where it is. */
  readonly leaveAsked: Subscribe<{ readonly window: WindowId; readonly address: string }>;
  /** Files were dropped on the window, and its page didn't take them into a document. */
  readonly filesDropped: Subscribe<{ readonly window: WindowId; readonly paths: readonly string[] }>;
  /** What shows the windows died; each of them is told as closed right afterwards, and new ones can be opened. */
  readonly allCrashed: Subscribe;
  /** The page's process ended. */
  readonly pageGone: Subscribe<{ readonly window: WindowId; readonly cleanly: boolean }>;
}

export interface Display {
  readonly bounds: Bounds;
  /** Without the desktop's own bars. */
  readonly workArea: Bounds;
  readonly scale: number;
}

export interface Displays {
  all(): Promise<readonly Display[]>;
}

/** The display that shows most of the bounds, or else the nearest one. */
export function displayMatching(displays: readonly Display[], bounds: Bounds): Display | undefined {
  const shared = ({ bounds: own }: Display) => {
    const width = Math.min(own.x + own.width, bounds.x + bounds.width) - Math.max(own.x, bounds.x);
    const height = Math.min(own.y + own.height, bounds.y + bounds.height) - Math.max(own.y, bounds.y);
    // Off the display both are negative: the nearer, the larger.
    return width > 0 && height > 0 ? width * height : Math.min(width, 0) + Math.min(height, 0);
  };
  return displays.toSorted((a, b) => shared(b) - shared(a))[0];
}

export interface SchemeRequest {
  /** In the scheme's own form, such as `kestro-app://app/workbench.html`. */
  readonly url: string;
  readonly method: string;
  readonly headers: Readonly<Record<string, string>>;
}

export interface SchemeAnswer {
  readonly status: number;
  readonly headers?: Readonly<Record<string, string>>;
  /** A stream is one of bytes, which fills the memory of who reads it. */
  readonly body?: string | Uint8Array | ReadableStream<Uint8Array>;
}

export interface Schemes {
  /** Pages reach the scheme's addresses through `pageAddress`. */
  handle(scheme: string, handler: (request: SchemeRequest) => SchemeAnswer | Promise<SchemeAnswer>): void;
  /** Answers any file below the disk's root with the type that its name tells, in pieces. */
  file(path: string, request?: SchemeRequest): Promise<SchemeAnswer>;
  /** The address under which a page loads an address of an own scheme. */
  pageAddress(url: string): string;
}

/** The record that pages draw, with what happens when the item is chosen. */
export interface MenuItem extends Omit<MenuRecord, 'submenu'> {
  readonly submenu?: readonly MenuItem[];
  readonly click?: (window: WindowId | undefined) => void | Promise<void>;
}

export interface Menus {
  set(menu: readonly MenuItem[]): void;
  current(): readonly MenuItem[];
  /** Every window draws it anew. */
  readonly changed: Subscribe<readonly MenuItem[]>;
}

export interface Clipboard {
  readText(): Promise<string>;
  /** The address of a file that another program copied, or an empty text. */
  readFileAddress(): Promise<string>;
  /** More copied files than the browser gets ready in a moment; false where looking would disturb the desktop. */
  holdsManyFiles(): Promise<boolean>;
  /** Offers what is on the clipboard as a PDF, too, under the name by which programs of this desktop look for one. */
  addPdf(bytes: Uint8Array): Promise<void>;
}

export interface PrintOptions {
  readonly printer?: string;
  readonly copies?: number;
  readonly collate?: boolean;
  readonly color?: boolean;
  readonly duplex?: 'simplex' | 'longEdge' | 'shortEdge';
  readonly title?: string;
}

export interface Printing {
  printers(): Promise<readonly { readonly name: string; readonly isDefault: boolean }[]>;
  /** Hands a PDF file to the printer; fails with the print system's own reason. */
  print(pdfFile: string, options: PrintOptions): Promise<void>;
  /** A page of the application's own scheme as a PDF, laid out without a window. */
  toPdf(
    address: string,
    options?: { readonly landscape?: boolean; readonly background?: boolean },
  ): Promise<Uint8Array>;
}

export interface Pictures {
  /** The window's page as a PNG at the screen's own scale, redrawn first. */
  capture(window: WindowId): Promise<Uint8Array>;
}

export interface PageMemory {
  /** The process of each window's page, with what it holds in working memory. */
  processes(): Promise<
    readonly { readonly id: number; readonly type: string; readonly workingSetKb: number }[]
  >;
  /** Tells a page to give back what it can. */
  tellCritical(window: WindowId): Promise<void>;
  collectGarbage(window: WindowId): Promise<void>;
}

export interface SystemCalls {
  /** Opens an address or a file in the program that the person chose for it. */
  open(addressOrPath: string): Promise<void>;
  showInFolder(path: string): Promise<void>;
  /** Fails where there is no Trash for the file; the file then stays. */
  moveToTrash(path: string): Promise<void>;
  addToRecent(path: string): Promise<void>;
  mail(message: {
    readonly to?: string;
    readonly subject?: string;
    readonly attachments?: readonly string[];
  }): Promise<void>;
}

export interface Notices {
  /** Answers true when the person clicked it, and false when it went away, or where there are none. */
  show(notice: { readonly title: string; readonly body: string }): Promise<boolean>;
}

export interface TrayContent {
  /** What the icon says when it is pointed at. */
  readonly tooltip: string;
  /** Somebody waits for the person. */
  readonly asks: boolean;
  /** At a click on the icon itself. */
  readonly open: () => void;
  /** Nothing is a line between the others. */
  readonly items: readonly ({ readonly label: string; readonly click: () => void } | undefined)[];
}

/** The application's icon among those of programs that work without a window. */
export interface Tray {
  /** Nothing takes it away. Where the desktop has no place for it, none is shown. */
  show(content: TrayContent | undefined): void;
}

/** Whether the application starts when the person logs in. */
export interface LoginItem {
  isOn(): Promise<boolean>;
  set(on: boolean): Promise<void>;
}

/** Where it isn't available, callers keep plain text in files that only the person can read. */
export interface KeyStore {
  isAvailable(): Promise<boolean>;
  encrypt(text: string): Promise<Uint8Array>;
  decrypt(encrypted: Uint8Array): Promise<string>;
}

export interface Graphics {
  /** The record of features, the renderer's name (empty when there is none), and whether the CPU draws. */
  information(): Promise<{
    readonly features: Readonly<Record<string, string>>;
    readonly glRenderer: string;
    readonly softwareRendering: boolean;
  }>;
}

/** A program that nobody vouches for, and all that it may have. */
export interface Sandboxed {
  /** Texts that are run one after the other; the last one's value is the answer. */
  readonly program: readonly string[];
  /** Gets what the program hands to `kestroAsk`; answers a text that is run as the reply. */
  readonly answer: (question: string) => Promise<string>;
  readonly signal: AbortSignal;
}

export interface Sandbox {
  /** Without disk, network, or anything of the application. */
  run(sandboxed: Sandboxed): Promise<string>;
}

/** A page of the internet, which is seen as pictures. */
export interface ForeignPage {
  readonly title: string;
  readonly url: string;
  readonly isLoading: boolean;
  /** Title, address or loading. */
  readonly changed: Subscribe;
  /** A JPEG in Base64: the last one at once, and another whenever something moved. */
  readonly drawn: Subscribe<string>;
  readonly gone: Subscribe;
  go(address: string): Promise<void>;
  /** Back, again, or on. */
  step(by: -1 | 0 | 1): Promise<void>;
  resize(width: number, height: number): Promise<void>;
  input(event: PageInput): Promise<void>;
  insertText(text: string): Promise<void>;
  /** Runs beside the page's own scripts, which can't see it. */
  run(script: string): Promise<unknown>;
  /** PNG. */
  picture(): Promise<Uint8Array>;
  close(): Promise<void>;
}

export interface ForeignPages {
  open(address: string): Promise<ForeignPage>;
  readonly opened: Subscribe<{ readonly page: ForeignPage; readonly opener: ForeignPage }>;
  end(): void;
}

/** Everything together; rooms take the facilities that they use. */
export interface Shell {
  readonly application: Application;
  readonly windows: Windows;
  readonly displays: Displays;
  readonly messages: Messages;
  readonly schemes: Schemes;
  readonly menus: Menus;
  readonly dialogs: Dialogs;
  readonly clipboard: Clipboard;
  readonly printing: Printing;
  readonly pictures: Pictures;
  readonly memory: PageMemory;
  readonly system: SystemCalls;
  readonly keyStore: KeyStore;
  readonly notices: Notices;
  readonly tray: Tray;
  readonly loginItem: LoginItem;
  readonly graphics: Graphics;
  readonly sandbox: Sandbox;
  readonly foreignPages: ForeignPages;
}
