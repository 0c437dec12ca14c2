// Runs in the page where the agent's scripts run: gives them the project's files, and the engines to edit documents.
import { setChartWorkbooks } from '#charts/data/chart-workbook.ts';
import { fromBase64, toBase64 } from '#core/bytes/base64.ts';
import { editDocument } from '#docx/edit/agent/edit-document.ts';
import type { WordEditRecord } from '#docx/edit/records/edit-kinds.ts';
import { documentText } from '#docx/output/text/document-text.ts';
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
import { deckText } from '#pptx/reading/text-view/deck-text.ts';
import type { ScriptCall, ScriptHost } from '#shared/script-host.ts';
import { workbookText } from '#xlsx/display/text/workbook-text.ts';
import { editWorkbook } from '#xlsx/edit/agent/edit-workbook.ts';
import type { SheetEditRecord } from '#xlsx/edit/records/edit-kinds.ts';
import { embeddedWorkbooks } from '#xlsx/embedded/chart-workbook.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';

setChartWorkbooks(embeddedWorkbooks);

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
const known = new Map<string, Uint8Array>();

function readKnown(path: string): Uint8Array {
  const bytes = known.get(path);
  if (!bytes) throw new Error(`Read “${path}” before the slides are built: await project.read("${path}")`);
  return bytes;
}

const project = {
  list: () => ask('list'),
  async read(path: string) {
    const bytes = await ask('read', path);
    known.set(path, bytes);
    return bytes;
  },
  base64: async (path: string) => toBase64(await ask('read', path)),
  readText: async (path: string) => new TextDecoder().decode(await ask('read', path)),
  write: (path: string, content: string | Uint8Array) =>
    ask('write', path, typeof content === 'string' ? new TextEncoder().encode(content) : content),
  move: (from: string, to: string) => ask('move', from, to),
  templates: () => ask('templates'),
};

const word = {
  async create(path: string, edits: readonly WordEditRecord[], { template }: { template?: string } = {}) {
    const { by } = await ask('writer');
    await ask('write', path, editDocument(await ask('blank', 'docx', template), edits, by).bytes);
  },
  async edit(path: string, edits: readonly WordEditRecord[]) {
    const { by } = await ask('writer');
    await ask('write', path, editDocument(await ask('read', path), edits, by).bytes);
  },
  text: async (path: string) => documentText(await ask('read', path)).join('\n'),
};

const excel = {
  async create(
    path: string,
    operations: readonly SheetEditRecord[],
    { template }: { template?: string } = {},
  ) {
    const { by } = await ask('writer');
    await ask(
      'write',
      path,
      (await editWorkbook(await ask('blank', 'xlsx', template), operations, by)).bytes,
    );
  },
  async edit(path: string, operations: readonly SheetEditRecord[]) {
    const { by } = await ask('writer');
    await ask('write', path, (await editWorkbook(await ask('read', path), operations, by)).bytes);
  },
  text: async (path: string) => workbookText(parseXlsx(await ask('read', path))).join('\n'),
  /** Rows of values, from A1 on. */
  async values(path: string, name?: string) {
    const { sheets } = parseXlsx(await ask('read', path));
    const sheet = name === undefined ? sheets[0] : sheets.find(each => each.name === name);
    if (!sheet) throw new Error(`There is no sheet “${name}”.`);
    const { rows, columns } = sheet.cells.usedBounds();
    return Array.from({ length: rows }, (_, row) =>
      Array.from({ length: columns }, (_, column) => sheet.cells.valueAt(row + 1, column + 1)),
    );
  },
};

const slides = {
  async create(
    path: string,
    operations: readonly PptxEditOperation[],
    { template }: { template?: string } = {},
  ) {
    const { by } = await ask('writer');
    await ask('write', path, await deckOnTemplate(await ask('blank', 'pptx', template), operations, by));
  },
  async edit(path: string, operations: readonly PptxEditOperation[]) {
    const { by } = await ask('writer');
    await ask('write', path, await editDeck(await ask('read', path), operations, by));
  },
  /** A new presentation, slide by slide, in the design of a template. */
  async build(path: string, build: BuildSlides, { template }: { template?: string } = {}) {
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
  async fill(path: string, values: Readonly<Record<string, string>>, { to = path }: { to?: string } = {}) {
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

Object.assign(globalThis, {
  kestroAnswer: answer,
  /** Gives the script its tools; answers what it printed and returned. */
  async kestroRun(script: (...tools: readonly unknown[]) => Promise<unknown>) {
    const result = await script(project, word, excel, slides, print);
    if (result !== undefined) print(result);
    return printed.join('\n');
  },
});
