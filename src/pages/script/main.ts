// Runs in the page where the agent's scripts run: gives them the project's files, and the engines to edit documents.
import './random-ids.ts';
import { setChartWorkbooks } from '#charts/create/chart-workbook.ts';
import { fromBase64, toBase64 } from '#core/bytes/base64.ts';
import type { WordEditRecord } from '#docx/edit/records/edit-kinds.ts';
import { editDocument } from '#docx/editor/edit-document.ts';
import { newDocument } from '#docx/editor/new-document.ts';
import { documentText } from '#docx/output/text/document-text.ts';
import { withPictures } from '#objects/placed/picture-record.ts';
import type { PptxEditOperation } from '#pptx/edit/batch/operation.ts';
import { type BuildSlides, buildDeck } from '#pptx/generate/build-deck.ts';
import { deckOnTemplate } from '#pptx/generate/deck-on-template.ts';
import { compareDesigns, knownDesigns, textStylesOf } from '#pptx/generate/design/files.ts';
import { editDeck } from '#pptx/generate/edit-deck.ts';
import { tableMeasure } from '#pptx/generate/html-slide/layout/width-tables.ts';
import {
  extractPptxWorkflowVariables,
  replacePptxWorkflowVariables,
} from '#pptx/generate/template-variables/variables.ts';
import { deckText } from '#pptx/text-view/deck-text.ts';
import type { ScriptCall, ScriptHost } from '#shared/agent/script-host.ts';
import { fileTypeOf } from '#shared/documents/file-kind.ts';
import type { OfficeKind } from '#types/office-kind.ts';
import type { SheetEditRecord } from '#xlsx/edit/records/edit-kinds.ts';
import { calculatedWorkbook } from '#xlsx/editor/calculated-workbook.ts';
import { editWorkbook } from '#xlsx/editor/edit-workbook.ts';
import { namedWorkbooks } from '#xlsx/editor/named-workbooks.ts';
import { embeddedWorkbooks } from '#xlsx/embedded/chart-workbook.ts';
import { decodeText } from '#xlsx/text-files/encoding.ts';
import { sheetValues } from '#xlsx/text-view/sheet-values.ts';
import { workbookText } from '#xlsx/text-view/workbook-text.ts';
import { measurerOf } from './table-measurer.ts';

setChartWorkbooks(embeddedWorkbooks);
// The script's own line stands behind many of the engines'.
Error.stackTraceLimit = 100;

declare const kestroAsk: (call: string) => void;

type Ask = <Name extends keyof ScriptHost>(
  name: Name,
  ...args: Parameters<ScriptHost[Name]>
) => Promise<ReturnType<ScriptHost[Name]>>;

const waiting = new Map<number, PromiseWithResolvers<never>>();
let calls = 0;

const sent = (value: unknown) =>
  value instanceof Uint8Array ? { base64: toBase64(value) } : (value ?? null);

const ask: Ask = (name, ...args) => {
  const call: ScriptCall = { id: ++calls, name, args: args.map(sent) };
  const answer = Promise.withResolvers<never>();
  waiting.set(call.id, answer);
  kestroAsk(JSON.stringify(call));
  return answer.promise;
};

function answer(id: number, { value, error }: { readonly value?: unknown; readonly error?: string }): void {
  const asked = waiting.get(id);
  waiting.delete(id);
  const base64 = (value as { base64?: string } | undefined)?.base64;
  if (error !== undefined) asked?.reject(new Error(error));
  else asked?.resolve((base64 === undefined ? value : fromBase64(base64)) as never);
}

/** Pictures on slides are named by their path, and slides are built without waiting for anything. */
const fetchedFiles = new Map<string, Uint8Array>();

function readKnown(path: string): Uint8Array {
  const bytes = fetchedFiles.get(path);
  if (!bytes) throw new Error(`Read “${path}” before the slides are built: await project.read("${path}")`);
  return bytes;
}

const project = {
  list: () => ask('list'),
  async read(path: string) {
    const bytes = await ask('read', path);
    fetchedFiles.set(path, bytes);
    return bytes;
  },
  base64: async (path: string) => toBase64(await ask('read', path)),
  readText: async (path: string) => decodeText(await ask('read', path)).text,
  write: (path: string, content: string | Uint8Array) =>
    ask('write', path, typeof content === 'string' ? new TextEncoder().encode(content) : content),
  move: (from: string, to: string) => ask('move', from, to),
  templates: () => ask('templates'),
};

interface NewFile {
  readonly template?: string;
  /** A file of that name may go. */
  readonly replace?: boolean;
}

/** Fails before any work is done for a name that belongs to another kind of document, or to another file. */
async function assertNew(path: string, kind: OfficeKind, replace = false): Promise<void> {
  const type = fileTypeOf(path);
  if (type?.kind !== kind || !type.saved || type.text)
    throw new Error(`“${path}” is no name for this: it has to end in .${kind}.`);
  if (!replace && (await ask('exists', path)))
    throw new Error(
      `There is a file “${path}” already. Choose another name, or pass { replace: true } if it may go.`,
    );
}

const readFile = (path: string) => ask('read', path);

const readPicture = (path: string) => ask('picture', path);

const word = {
  async create(path: string, edits: readonly WordEditRecord[], { template, replace }: NewFile = {}) {
    await assertNew(path, 'docx', replace);
    const { by } = await ask('writer');
    const whole = await withPictures(edits, readPicture);
    const blank = await ask('blank', 'docx', template);
    const made =
      template === undefined ? newDocument(blank, whole, by) : editDocument(blank, whole, by).bytes;
    await ask('write', path, made);
  },
  async edit(path: string, edits: readonly WordEditRecord[]) {
    const { by } = await ask('writer');
    const whole = await withPictures(edits, readPicture);
    const { bytes, idle } = editDocument(await ask('read', path), whole, by);
    await ask('write', path, bytes);
    for (const note of idle) print(note);
  },
  /** All of it: a script that looks for something wouldn't see that there is more. */
  text: async (path: string) => documentText(await ask('read', path), 0, Infinity).join('\n'),
};

async function writeBook(
  path: string,
  before: Uint8Array,
  operations: readonly SheetEditRecord[],
): Promise<void> {
  const { by } = await ask('writer');
  const whole = await withPictures(operations, readPicture);
  const named = await namedWorkbooks(operations, path, readFile);
  const measurer = measurerOf(await ask('widths'));
  const { bytes, idle } = await editWorkbook(before, whole, by, measurer, named);
  await ask('write', path, bytes);
  for (const note of idle) print(note);
}

const excel = {
  async create(path: string, operations: readonly SheetEditRecord[], { template, replace }: NewFile = {}) {
    await assertNew(path, 'xlsx', replace);
    await writeBook(path, await ask('blank', 'xlsx', template), operations);
  },
  async edit(path: string, operations: readonly SheetEditRecord[]) {
    await writeBook(path, await ask('read', path), operations);
  },
  text: async (path: string) =>
    workbookText(calculatedWorkbook(await ask('read', path)), Infinity).join('\n'),
  async values(path: string, name?: string) {
    const book = calculatedWorkbook(await ask('read', path));
    const sheet = name === undefined ? book.sheets[0] : book.sheets.find(each => each.name === name);
    if (!sheet)
      throw new Error(
        `There is no sheet “${name}”, only ${book.sheets.map(each => `“${each.name}”`).join(', ')}.`,
      );
    return sheetValues(book, sheet);
  },
};

const slides = {
  async create(path: string, operations: readonly PptxEditOperation[], { template, replace }: NewFile = {}) {
    await assertNew(path, 'pptx', replace);
    const { by } = await ask('writer');
    const whole = await withPictures(operations, readPicture);
    await ask('write', path, await deckOnTemplate(await ask('blank', 'pptx', template), whole, by));
  },
  async edit(path: string, operations: readonly PptxEditOperation[]) {
    const { by } = await ask('writer');
    const whole = await withPictures(operations, readPicture);
    await ask('write', path, await editDeck(await ask('read', path), whole, by, print));
  },
  /** A new presentation, slide by slide, in the design of a template. */
  async build(path: string, build: BuildSlides, { template, replace }: NewFile = {}) {
    await assertNew(path, 'pptx', replace);
    await built(path, await ask('blank', 'pptx', template), build, false);
  },
  /** Further slides behind those that are there. */
  async extend(path: string, build: BuildSlides) {
    await built(path, await ask('read', path), build, true);
  },
  text: async (path: string) => deckText(await ask('read', path)).join('\n'),
  /** The variables in a template's text, such as {{customer}}. */
  variables: async (path: string) => extractPptxWorkflowVariables(await ask('read', path)),
  /** Puts values in their place, and tells how many. */
  async fill(
    path: string,
    values: Readonly<Record<string, string>>,
    { to = path, replace }: { readonly to?: string; readonly replace?: boolean } = {},
  ) {
    if (to !== path) await assertNew(to, 'pptx', replace);
    const { pptx, replacementCount } = replacePptxWorkflowVariables(await ask('read', path), values);
    await ask('write', to, pptx);
    return replacementCount;
  },
  /** How titles and body text of these slides look, counted from 1. */
  styles: async (path: string, slideNumbers?: readonly number[]) =>
    textStylesOf(await ask('read', path), slideNumbers),
  /** Whether two presentations have the same design. */
  compare: async (path: string, other: string) =>
    compareDesigns(await ask('read', path), await ask('read', other)),
  /** The person's own templates with the design of a presentation. */
  templatesOf: async (path: string) => knownDesigns(await ask('read', path), await ask('designs')),
};

async function built(path: string, file: Uint8Array, build: BuildSlides, keepsSlides: boolean) {
  const { by } = await ask('writer');
  const measure = tableMeasure(await ask('widths'));
  const { bytes, notes } = await buildDeck(file, build, { by, readFile: readKnown, measure, keepsSlides });
  await ask('write', path, bytes);
  for (const note of notes) print(note);
}

const printed: string[] = [];
const print = (...values: readonly unknown[]) =>
  void printed.push(
    values.map(value => (typeof value === 'string' ? value : JSON.stringify(value))).join(' '),
  );

Object.assign(console, { log: print, info: print, warn: print, error: print });

/** The answer of a tool, which knows whether the script ever looks at it. */
class Work<Result> extends Promise<Result> {
  isAwaited = false;

  static override get [Symbol.species]() {
    return Promise;
  }

  // biome-ignore lint/suspicious/noThenProperty: `await` calls it for a class of its own
  override then: Promise<Result>['then'] = (...handlers) => {
    this.isAwaited = true;
    return super.then(...handlers);
  };
}

type Tools = Readonly<Record<string, (...args: never) => Promise<unknown>>>;

/** Settle when a tool is done: with its error where the script didn't wait for it. */
const begun = new Set<Promise<void>>();

/** The same tools, whose work is known until it is done. */
const followed = (tools: Tools): Tools =>
  Object.fromEntries(
    Object.entries(tools).map(([name, work]) => [
      name,
      (...args: never) => {
        const result = work(...args);
        const shown = new Work<unknown>((done, failed) => void result.then(done, failed));
        begun.add(
          result.then(
            () => undefined,
            error => {
              if (!shown.isAwaited) throw error;
            },
          ),
        );
        return shown;
      },
    ]),
  );

async function allDone(): Promise<void> {
  for (const work of begun) await work;
}

Object.assign(globalThis, {
  kestroAnswer: answer,
  /** Gives the script its tools; answers what it printed and returned, also where it fails in the end. */
  async kestroRun(script: (...tools: readonly unknown[]) => Promise<unknown>) {
    try {
      const result = await script(...[project, word, excel, slides].map(followed), print);
      await allDone();
      if (result !== undefined) print(result);
      return printed.join('\n');
    } catch (error) {
      if (error instanceof Error && printed.length > 0)
        error.stack = `${error.stack}\n\nPrinted before:\n${printed.join('\n')}`;
      throw error;
    }
  },
});
