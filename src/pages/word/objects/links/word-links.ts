// What a Word document takes from workbooks, as the pane of linked files shows it: numbers of charts, and tables of cells.

import { kestro } from '#bridge/kestro.ts';
import { linkedWorkbook, updatesItself } from '#charts/create/linked-workbook.ts';
import type { ChartEdit } from '#charts/edit/chart-edit.ts';
import { toBase64 } from '#core/bytes/base64.ts';
import {
  fileNameOf,
  linkedFileAddress,
  linkedFilePath,
  readLinkedFile,
} from '#core/linked-files/linked-file.ts';
import { markedPath, readMarkedPath } from '#core/linked-files/path-beside.ts';
import { partIncludesAny } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { storiesOf } from '#docx/edit/document/all-stories.ts';
import { isBefore, isCaret, ordered } from '#docx/edit/document/positions.ts';
import { isTextBox, sameStory } from '#docx/edit/document/story-name.ts';
import { editChart } from '#docx/edit/objects/charts/chart-commands.ts';
import {
  breakLinkedTable,
  codeWithCells,
  codeWithFile,
  type LinkedTable,
  labelsOfTable,
  leadLinkedField,
  linkedTables,
  rewriteLinkedTable,
  rewriteLinkedText,
  textOfTable,
} from '#docx/edit/references/linked/linked-tables.ts';
import { keepValueLabels, labelsOfValue } from '#docx/edit/references/linked/value-labels.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { together } from '#docx/edit/session/together.ts';
import type { StoryEdit } from '#docx/editor/editor-session.ts';
import type { WebTable } from '#docx/model/web-content.ts';
import { readyWorkbooks } from '#pages/charts/data/ready-workbooks.ts';
import type { DocumentLink, LinkEditor } from '#pages/shared/links/link-editor.ts';
import { region } from '#pages/shared/settings/settings.ts';
import { readWeb } from '#pages/word/clipboard/read-web.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';
import { linkedStories, linksIn } from './linked-stories.ts';

/** Asked while a document opens, which may have many paragraphs. */
export const hasChartsToUpdate = ({ session: { document } }: Pick<WordRooms, 'session'>): boolean => {
  const parts = new StagedParts(document.package);
  return document.package
    .partNames()
    .some(
      part =>
        /\/charts\/chart[^/]*\.xml$/.test(part) &&
        parts.relationships(part).some(({ external }) => external) &&
        updatesItself(parts, part),
    );
};

/** Asked while a document opens: charts that update themselves need nobody. */
export function readsOtherFiles({ session: { document } }: Pick<WordRooms, 'session'>): boolean {
  const { package: source, model } = document;
  const parts = new StagedParts(source);
  const hasOldCharts = source
    .partNames()
    .some(
      part =>
        /\/charts\/chart[^/]*\.xml$/.test(part) && linkedWorkbook(parts, part) && !updatesItself(parts, part),
    );
  const texts = new Set([model.part, ...storiesOf(model).map(({ part }) => part)]);
  const mayHaveTables = [...texts].some(part => partIncludesAny(source, part, ['LINK ']));
  return hasOldCharts || (mayHaveTables && linkedStories(document).some(({ tables }) => tables.length > 0));
}

const isWholePath = (file: string) => /^(?:[a-z]:)?[\\/]/i.test(file);

/**
 * The addresses of the tables' workbooks, as charts name them, so that one file is listed once. A workbook beside the
 * document comes first where it did when the table was made, else where the other one is gone.
 */
async function tableTargets(view: WordRooms, tables: readonly LinkedTable[]): Promise<string[]> {
  const { docId, addressedFrom } = view;
  const places = tables.map(({ file }) => {
    if (!isWholePath(file)) return { own: encodeURI(file) };
    const { path, beside } = readMarkedPath(file);
    const own = linkedFileAddress(path, addressedFrom);
    return { own, beside: encodeURI(beside ?? fileNameOf(path)), isMarked: beside !== undefined };
  });
  const isElsewhere = places.some(({ own, beside }) => beside && own !== beside);
  if (!addressedFrom || !isElsewhere) return places.map(({ own }) => own);
  const targets = places.flatMap(({ own, beside = own }) => [own, beside]);
  const states = await kestro().request(IPC.linkedFileStates, { docId, targets });
  return places.map(({ own, beside, isMarked }, at) => {
    const isThere = /^(?:open|there)$/.test(states[2 * at + 1]!);
    return beside && isThere && (isMarked || states[2 * at] === 'missing') ? beside : own;
  });
}

/** The ids of linked cells in which the selection lies, and of all that is linked in it. */
export function selectedLinks({
  session,
  selection,
}: Pick<WordRooms, 'session' | 'selection'>): ReadonlySet<string> {
  const { charts, tables } = linksIn(session.document);
  const { start, end } = ordered(selection);
  const selected = charts.filter(
    ({ place: { paragraph } }) =>
      !isCaret(selection) && paragraph >= start.paragraph && paragraph <= end.paragraph,
  );
  const touched = tables.filter(
    ([, { range, path, isText }]) =>
      (path !== undefined || isText) && !isBefore(end, range.start) && isBefore(start, range.end),
  );
  return new Set([...selected.map(({ part }) => part), ...touched.map(([id]) => id)]);
}

/** What becomes of each kind of link; a table for which there are no cells stays. */
interface LinkChange {
  chart(link: DocumentLink): ChartEdit;
  /** `staying` are the cells of all links that aren't changed, as these name them. */
  table(
    table: LinkedTable,
    link: DocumentLink,
    staying: ReadonlySet<string | undefined>,
  ): TableChange | undefined | Promise<TableChange | undefined>;
}

interface TableChange {
  /** Takes the table as it is by then: what was edited before it may have built the text around it anew. */
  readonly command: (table: LinkedTable) => WordCommand;
  /** What the person has to look after. */
  readonly doubt?: string;
}

interface FreshCells {
  readonly bytes: Uint8Array;
  /** The field's code from now on. */
  readonly code: string;
  readonly staying: ReadonlySet<string | undefined>;
}

/** The table with the cells that it names, as the workbook has them now, and wherever they are there. */
async function withCells(
  { session }: Pick<WordRooms, 'session'>,
  table: LinkedTable,
  { bytes, code, staying }: FreshCells,
): Promise<TableChange | undefined> {
  if (!table.path && !table.isText) return undefined;
  const { linkedCells } = await import('#xlsx/embedded/linked-cells.ts');
  const { document } = session;
  const known = labelsOfValue(document.model, table.cells ?? '') ?? labelsOfTable(table);
  const found = linkedCells(bytes, table.cells, region(), known);
  const made = found && (await readWeb(found.html)).find(block => block.kind === 'table');
  if (!made) return undefined;
  const { item, labels } = found;
  if (table.path) return { command: now => rewriteLinkedTable(now, codeFor(table, code, item), made) };
  const text = textOfTable(made);
  if (!item || !labels || !isSingle(made)) return { command: now => rewriteLinkedText(now, code, text) };
  // A link that wasn't updated may still name these cells, and mean others by its words.
  const isTaken = item !== table.cells && staying.has(item);
  const own = !isTaken
    ? item
    : item.includes(':')
      ? item.replace(/:.*/, '')
      : `${item}:${item.replace(/.*!/, '')}`;
  const command = (now: LinkedTable) =>
    together(keepValueLabels(own, labels), rewriteLinkedText(now, codeFor(table, code, own), text));
  if (!found.isDoubtful) return { command };
  const words = known?.last ?? '';
  const doubt = tr(
    '“{words}” no longer stands beside {cells}. Look whether “{text}” is the number you mean.',
    {
      words,
      cells: item,
      text,
    },
  );
  return { command, doubt };
}

const isSingle = ({ rows }: WebTable) => rows.length === 1 && rows[0]!.length === 1;

/** The code names the cells where they are now, so that other programs find them as well. */
const codeFor = ({ cells }: LinkedTable, code: string, item: string | undefined) =>
  item === undefined || item === cells ? code : codeWithCells(code, item);

/** What changes in a story, from its last link up: what a line shows moves what stands behind. */
const changingLinks =
  (charts: readonly WordCommand[], tables: ReadonlyMap<number, TableChange['command']>): WordCommand =>
  edited => {
    const now = linkedTables(edited.document);
    for (const [at, command] of [...tables].toReversed()) command(now[at]!)(edited);
    for (const command of charts.toReversed()) command(edited);
    return undefined;
  };

/** The open story's edits are checked as all others are; the rest joins them. */
function editLinks(view: WordRooms, step: string, edits: readonly StoryEdit[]): void {
  const { story } = view.session.document;
  const own = edits.find(each => sameStory(each.story, story));
  const others = edits.filter(each => each !== own);
  if (others.length === 0) {
    if (own) view.editOnce(step, own.command);
    return;
  }
  const joins = 'links';
  const editOwn = () => own && view.editOnce(step, own.command, { joins });
  view.session.closeStep();
  // Text boxes are named by their places in the text, which may move.
  if (isTextBox(story)) editOwn();
  view.editStories(step, others, joins);
  if (!isTextBox(story)) editOwn();
  view.session.closeStep();
}

export function wordLinks(view: WordRooms): LinkEditor {
  const edit = async (
    step: string,
    links: readonly DocumentLink[],
    change: LinkChange,
  ): Promise<readonly string[]> => {
    await readyWorkbooks();
    const wanted = new Map(links.map(link => [link.id, link]));
    const refused: string[] = [];
    const edits: StoryEdit[] = [];
    const stories = linkedStories(view.session.document);
    const staying = new Set(
      stories.flatMap(({ tables }) => tables.flatMap(([id, { cells }]) => (wanted.has(id) ? [] : [cells]))),
    );
    for (const { document, charts, tables } of stories) {
      const changedCharts = charts.flatMap(({ part, place }) => {
        const link = wanted.get(part);
        return link ? [editChart(place, { change: change.chart(link) })] : [];
      });
      const changedTables = new Map<number, TableChange['command']>();
      for (const [at, [id, table]] of tables.entries()) {
        const link = wanted.get(id);
        const changed = link && (await change.table(table, link, staying));
        if (changed?.doubt) refused.push(changed.doubt);
        if (changed) changedTables.set(at, changed.command);
        else if (link)
          refused.push(tr('{cells} couldn’t be found. The table stays as it is.', { cells: link.what }));
      }
      if (changedCharts.length + changedTables.size > 0)
        edits.push({ story: document.story, command: changingLinks(changedCharts, changedTables) });
    }
    editLinks(view, step, edits);
    return refused;
  };
  const pathTo = (address: string) => {
    const file = readLinkedFile(address);
    const path = file && linkedFilePath(file, view.addressedFrom);
    return path ? markedPath(path, view.addressedFrom) : address;
  };
  /** Other programs are to find the same file. */
  const codeTo = ({ file, code }: LinkedTable, target: string) =>
    isWholePath(file) ? codeWithFile(code, pathTo(target)) : code;
  return {
    get docId() {
      return view.docId;
    },
    get readOnly() {
      return view.readOnly;
    },
    links: async () => {
      const stories = linkedStories(view.session.document);
      const targets = await tableTargets(
        view,
        stories.flatMap(({ tables }) => tables.map(([, table]) => table)),
      );
      const parts = new StagedParts(view.session.document.package);
      return stories.flatMap(({ charts, tables }) => [
        ...charts.map(({ part, target, name }) => ({
          id: part,
          target,
          what: name,
          ...(updatesItself(parts, part) && { updatesItself: true }),
        })),
        ...tables.map(([id, { cells = tr('Table'), path, isText }]) => ({
          id,
          target: targets.shift()!,
          what: cells,
          ...(!path && !isText && { isFixed: true }),
        })),
      ]);
    },
    update: links => {
      const files = new Map(links.map(([{ id }, { bytes }]) => [id, bytes]));
      const changed = links.map(([link]) => link);
      return edit(tr('Update Links'), changed, {
        chart: ({ id }) => ({ link: toBase64(files.get(id)!) }),
        table: (table, { id, target }, staying) =>
          withCells(view, table, { bytes: files.get(id)!, code: codeTo(table, target), staying }),
      });
    },
    lead: (links, { address, bytes }) => {
      const path = pathTo(address);
      return edit(tr('Change Source'), links, {
        chart: () => ({ link: toBase64(bytes), linkSource: address }),
        table: (table, _, staying) =>
          table.path || table.isText
            ? withCells(view, table, { bytes, code: codeWithFile(table.code, path), staying })
            : { command: now => leadLinkedField(now, path) },
      });
    },
    break: links =>
      edit(tr('Break Links'), links, {
        chart: () => ({ link: null }),
        table: () => ({ command: breakLinkedTable }),
      }),
  };
}
