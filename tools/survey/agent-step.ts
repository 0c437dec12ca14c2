// An edit by the agent's tools in a project of their own, and its Undo.
import { copyFile, mkdir, mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, extname, join } from 'node:path';
import { agentDesk, type DeskHost } from '#main/agent/agent-desk.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { placeholderKeys } from '#pptx/generate/layouts/placeholder-keys.ts';
import { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import type { Road } from './road.ts';
import type { SurveyRow } from './row.ts';

/**
 * Lets one of the agent's tools write a word into a copy of a document, then takes the edit back.
 * `editOf` picks the tool and its input by the file's extension, `agentStep` runs the turn in a
 * temporary project, and `host` answers the desk's questions where no window is open. The order
 * counts: the edited bytes are read before Undo, since the outcome needs both the file as edited
 * and the file as restored. The bytes from before the turn are what Undo is measured against.
 */
interface AgentEdit {
  readonly tool: string;
  readonly input: object;
}

/** Puts the word where the document's road looks for it. Nothing where a deck has no layout with a title. */
function editOf(kind: string, bytes: Uint8Array, word: string): AgentEdit | undefined {
  if (kind.startsWith('doc')) {
    // Position -1 stands for the place before the first block, as the road of Word documents looks
    // for the word at the start of the first paragraph.
    const edit = { op: 'insert_markdown', after: -1, markdown: word };
    return { tool: 'edit_word_document', input: { edits: [edit] } };
  }
  if (kind.startsWith('xls')) {
    // The first sheet may have any name, so it is read from the file.
    const sheet = parseXlsx(bytes).sheets[0].name;
    const edit = { op: 'set_cells', sheet, at: 'GR9000', values: [[word]] };
    return { tool: 'edit_excel_workbook', input: { operations: [edit] } };
  }
  const builder = new PptxBuilder(new LazyPartMap(bytes));
  const layouts = builder.getSlideMasterCatalog().flatMap(({ layouts: all }) => all);
  for (const { partPath: layoutPath } of layouts) {
    // Takes the first layout that has a key beginning with `title` or `ctrTitle`; what follows in
    // the key doesn't matter.
    const key = placeholderKeys(builder, layoutPath).find(each => /^(?:title|ctrTitle)/.test(each));
    // The count of slides is the index behind the last one: with 3 slides the new one gets index
    // 3, and the others keep theirs.
    const insertIndex = builder.getSlidePartPaths().length;
    const head = { type: 'deck.insertSlide', slideIndex: 0, insertIndex, layoutPath };
    if (key)
      return {
        tool: 'edit_presentation',
        input: { operations: [{ ...head, placeholderText: { [key]: word } }] },
      };
  }
  // `agentStep` answers an empty object for this, neither kept nor failed.
  return undefined;
}

export interface AgentStep {
  readonly state?: SurveyRow['agent'];
  readonly message?: string;
  /** The file as the tool left it. */
  readonly edited?: Uint8Array;
}

/** Nothing is told of a document that refuses the edit in words, as a protected one does. */
export async function agentStep(file: string, word: string, road: Road): Promise<AgentStep> {
  const folder = await mkdtemp(join(tmpdir(), 'survey-agent-'));
  // The project lies one level down, so that the desk's data folder can stand beside it and not
  // among the project's files.
  const root = join(folder, 'project');
  const path = `document${extname(file)}`;
  const read = async () => new Uint8Array(await readFile(join(root, path)));
  try {
    await mkdir(root);
    await copyFile(file, join(root, path));
    // Read from the copy before the turn begins; the comparison after Undo needs these very bytes.
    const before = await read();
    const edit = editOf(extname(file).slice(1), before, word);
    if (!edit) return {};
    const desk = agentDesk(host(folder));
    const project = { id: 'survey', root, dataFolder: join(folder, 'data'), roleOverrides: {} };
    const turn = await desk.beginTurn(project, { signal: new AbortController().signal });
    // Should the turn bring no tool of this name, the call below throws, and the step ends as
    // `failed`.
    const tool = turn.tools.find(({ name }) => name === edit.tool)!;
    const { isError, content } = await tool.handler({ path, ...edit.input }, {});
    await turn.end();
    const [answer] = content;
    const message = answer?.type === 'text' ? answer.text : '';
    if (isError) return /protected/.test(message) ? {} : { state: 'failed', message };
    const edited = await read();
    // The edited bytes are opened anew, so the word counts only if it has reached the stored file.
    const holds = await (await road(edited, basename(file))).holds?.(word);
    const { restored } = await desk.undoTurn(project, turn.id);
    // Undo has to name exactly one restored file, and that file must equal the first bytes; a file
    // that merely reads alike is not enough.
    const isBack = restored.length === 1 && Buffer.compare(await read(), before) === 0;
    if (!isBack) return { state: 'lost', message: 'Undo didn’t give the file back', edited };
    return { state: holds ? 'kept' : 'lost', edited };
  } catch (error) {
    return { state: 'failed', message: (error as Error).message };
  } finally {
    // Runs after each of the returns above as well, so no project stays behind in the temporary
    // folder.
    await rm(folder, { recursive: true, force: true });
  }
}

/** No window shows the file. */
const host = (dataFolder: string): DeskHost => ({
  dataFolder,
  files: {
    hasUnsavedEdits: async () => false,
    async readPackage(path) {
      const file = new Uint8Array(await readFile(path));
      return { bytes: file, file };
    },
    assertModifiable() {},
    keepPassword() {},
    moved: async () => {},
    willWrite() {},
    written: async () => {},
  },
  system: { moveToTrash: path => rm(path) },
  views: { ask: async () => null },
  sandbox: { run: () => Promise.reject(new Error('The survey runs no scripts.')) },
  pictures: { slides: async () => ({ total: 0, pictures: [] }) },
  templates: { list: async () => [], fileOf: async () => undefined, designs: async () => [] },
  scriptLibrary: '',
  writer: () => ({ by: 'Survey', locale: 'en-US' }),
});
