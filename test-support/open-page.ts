// Opens a page of the application in Chromium with a stand-in for the main process, to test and to look at what
// it draws.
import { execFileSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { delimiter, dirname, extname, join } from 'node:path';
import { chromium, type Page } from 'playwright-core';
import type { OpenedDocument } from '#shared/documents/documents.ts';
import type { MenuItem } from '#shared/menu.ts';
import { distFolder } from '#tools/build.ts';

/**
 * Handed over to the page as data, so it can hold no functions.
 */
export interface StandIn {
  readonly appearance?: 'light' | 'dark';
  readonly menu?: readonly MenuItem[];
  /** Files that can be opened, by their path. Those in `/locked` can't be changed until they are saved. */
  readonly files?: Readonly<Record<string, string>>;
  readonly recent?: readonly { path: string; name: string; kind: string; pinned?: true }[];
  /** Paths of the tabs of the last launch; the last one is in front. */
  readonly session?: readonly string[];
}

/** What the stand-in was asked, as pairs of channel and question. */
export type Asked = readonly (readonly [string, Record<string, unknown>])[];

export interface OpenPage {
  readonly page: Page;
  /**
   * A copy of the list as it is now; ask again to see later entries. Loading the page anew starts
   * an empty list.
   */
  asked(): Promise<Asked>;
  /** Sends an event as the main process would. */
  send(channel: string, message: unknown): Promise<void>;
  close(): Promise<void>;
}

/**
 * The build script's path is relative to this folder, so tests can be started from anywhere.
 */
const root = dirname(import.meta.dirname);
const pages = join(distFolder, 'pages');

/**
 * Any other extension is sent as plain bytes.
 */
const types: Readonly<Record<string, string>> = {
  '.html': 'text/html',
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.woff2': 'font/woff2',
};

/** The browser that tests drive: the one named in `KESTRO_CHROMIUM`, else the first on the path. */
export function installedChromium(): string | undefined {
  // A named browser is taken without a look at whether it exists. Without a name, the folders are
  // tried in their order, and undefined means that none has it.
  const folders = (process.env.PATH ?? '').split(delimiter);
  const named = process.env.KESTRO_CHROMIUM;
  return named ?? folders.map(folder => join(folder, 'chromium')).find(existsSync);
}

export async function openPage(
  standIn: StandIn = {},
  size = { width: 1360, height: 860 },
): Promise<OpenPage> {
  // Builds on each call and waits for it, so the page shows the present sources; a failed build
  // throws before a server or browser is started.
  execFileSync(process.execPath, ['tools/build.ts', 'pages'], { cwd: root });
  const server = createServer(async (request, response) => {
    // Drops the query, which is no part of a file's name. The base is only there because the
    // request's URL has no host.
    const path = new URL(request.url!, 'http://localhost').pathname;
    try {
      const body = await readFile(join(pages, path));
      response
        .writeHead(200, { 'content-type': types[extname(path)] ?? 'application/octet-stream' })
        .end(body);
    } catch {
      response.writeHead(404).end();
    }
  });
  await new Promise<void>(listening => server.listen(0, '127.0.0.1', listening));
  // Chromium doesn't start as root with its sandbox on. `getuid` is missing on Windows, hence the
  // optional call.
  const browser = await chromium.launch({
    executablePath: installedChromium(),
    args: process.getuid?.() === 0 ? ['--no-sandbox'] : [],
  });
  const context = await browser.newContext({
    viewport: size,
    colorScheme: standIn.appearance ?? 'light',
    permissions: ['clipboard-read', 'clipboard-write'],
  });
  const page = await context.newPage();
  // Errors in the page are printed among the test's output, but don't fail the test by themselves.
  page.on('pageerror', error => console.error('[page]', error));
  page.on('console', message => message.type() === 'error' && console.error('[page]', message.text()));
  // Has to come before `goto`: the script then runs ahead of the page's own code, which finds
  // `kestro` in place.
  await page.addInitScript(standInForMain, standIn as never);
  await page.goto(`http://localhost:${(server.address() as AddressInfo).port}/workbench.html`);
  await page.waitForSelector('.workbench');
  return {
    page,
    asked: () => page.evaluate(() => (globalThis as unknown as { asked: Asked }).asked),
    send: (channel, message) =>
      page.evaluate(
        ([name, value]) =>
          (globalThis as unknown as { tell(name: string, value: unknown): void }).tell(name, value),
        [channel, message] as const,
      ),
    // The browser goes first, so that none of its connections keeps the server open.
    async close() {
      await browser.close();
      server.close();
    },
  };
}

/** Runs in the page before its own code, so it can use nothing from outside itself. */
function standInForMain({ appearance = 'light', menu = [], files = {}, recent = [], session = [] }: StandIn) {
  // Filled by `request`, `message` and `saveBytes`, and read from outside through `asked()`.
  const asked: [string, unknown][] = [];
  const listeners = new Map<string, Set<(value: unknown) => void>>();
  // Saving doesn't write here, so a file that is opened again has its first text.
  const stored = new Map(Object.entries(files));
  // By the extension alone, in lower case: `/a/plan.docx` is “docx”, while `/a/notes.md` and a
  // name without a dot are “text”.
  const kindOf = (path: string) =>
    ({ docx: 'docx', xlsx: 'xlsx', pptx: 'pptx' })[path.split('.').at(-1) ?? ''] ?? 'text';
  // The id follows from the name, so a test can foretell it: `/a/notes.txt` becomes
  // `doc-notes.txt`. Files opened together need different names, also across folders.
  const record = (path: string | null, name: string, kind: string) =>
    ({ docId: `doc-${name}`, kind, name, filePath: path, revision: 0, dirty: false }) as OpenedDocument;
  const utf8 = (text: string) => new TextEncoder().encode(text);
  const documents = new Map<string, OpenedDocument>();
  // Remembers the record for a later save; the bytes go only into the answer.
  const opened = (document: OpenedDocument, text: string) => {
    documents.set(document.docId, document);
    return { document: { ...document, bytes: utf8(text) } };
  };
  const tabs = session.map(path => ({ path }));
  // By channel name. The question is typed `never` so that handlers with different questions fit
  // into one record.
  const answers: Record<string, (question: never) => unknown> = {
    'window:start': () => ({
      menu,
      session: JSON.stringify({ version: 1, scopes: { documents: { tabs, front: session.at(-1) ?? null } } }),
      budgets: {},
      memoryMb: 8192,
      settings: {
        appearance,
        userName: 'Ann',
        marksMistakes: true,
        autoSave: false,
        fetchFonts: true,
        offersAgent: true,
      },
      softwareRendering: false,
      platform: 'linux',
      version: '0.1.0',
    }),
    'recent:list': () => recent,
    'fonts:families': () => ['Arimo', 'Caladea', 'Carlito', 'Cousine', 'Liberation Serif', 'Tinos'],
    'fonts:brought': () => [],
    'doc:open': ({ path }: { path: string }) => {
      // The read-only mark is set only in this answer. The remembered record lacks it, so what a
      // save gives back is no longer locked.
      const name = path.split('/').at(-1)!;
      const text = stored.get(path);
      if (text === undefined) return { error: `“${name}” isn’t there any more.` };
      const { document } = opened(record(path, name, kindOf(path)), text);
      return { document: { ...document, readOnly: path.startsWith('/locked/') } };
    },
    'doc:new': ({ kind }: { kind: string }) => opened(record(null, `Untitled.${kind}`, kind), ''),
    'doc:close': () => ({ closed: true }),
    'doc:auto-recover': () => true,
  };
  const kestro = {
    arguments: [],
    uiLocale: 'en',
    // Notes the question before it looks for an answer, so channels without one are listed too;
    // they answer undefined.
    async request(channel: { name: string }, question: unknown) {
      asked.push([channel.name, question]);
      return answers[channel.name]?.(question as never);
    },
    message: (channel: { name: string }, value: unknown) => void asked.push([channel.name, value]),
    // Gives back the function that unsubscribes. A listener added twice to a channel is called
    // once.
    on(channel: { name: string }, listener: (value: unknown) => void) {
      const all = listeners.get(channel.name) ?? new Set();
      listeners.set(channel.name, all.add(listener));
      return () => all.delete(listener);
    },
    readSync: () => '',
    // Noted as `doc:save`, with the bytes also decoded, so a test can compare text. The document
    // is undefined if its id was never opened here.
    async saveBytes(save: { docId: string; bytes: Uint8Array }) {
      asked.push(['doc:save', { ...save, text: new TextDecoder().decode(save.bytes) }]);
      return { document: documents.get(save.docId) };
    },
    // From here on the answers are fixed, and these calls aren't noted in `asked`.
    keepUnsaved: async () => true,
    copyOf: async ({ docId }: { docId: string }) => ({ docId }),
    sendCopy: async () => ({ ok: true }),
    documentClosed: () => {},
    saveGeneration: () => 0,
  };
  // Calls the listeners one after another before it returns; a channel without listeners is passed
  // over.
  const tell = (name: string, value: unknown) => {
    for (const listener of listeners.get(name) ?? []) listener(value);
  };
  // `kestro` is for the application's code; `asked` and `tell` are what `openPage` reaches for
  // from outside.
  Object.assign(globalThis, { kestro, asked, tell });
}
