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
import { attribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import { partIncludesAny } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { isBefore, isCaret, ordered } from '#docx/edit/document/positions.ts';
import { chartPartOf, editChart } from '#docx/edit/objects/charts/chart-commands.ts';
import { type DrawingPlace, drawingsIn } from '#docx/edit/objects/find-drawing.ts';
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
import type { WebTable } from '#docx/model/web-content.ts';
import { readyWorkbooks } from '#pages/charts/data/ready-workbooks.ts';
import type { DocumentLink, LinkEditor } from '#pages/shared/links/link-editor.ts';
import { region } from '#pages/shared/settings/settings.ts';
import { readWeb } from '#pages/word/clipboard/read-web.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';

/**
 * A chart whose numbers come from a linked workbook. `part` also serves as the id of its link,
 * while `place` is where an edit finds the drawing.
 */
interface LinkedChart {
  readonly place: DrawingPlace;
  readonly part: string;
  readonly target: string;
  readonly name: string;
}

/** In the story that is open. */
function linkedCharts({ session: { document } }: Pick<WordRooms, 'session'>): readonly LinkedChart[] {
  const parts = new StagedParts(document.package);
  // Looks at every drawing of every paragraph and keeps those that are charts with a linked
  // workbook.
  return document.paragraphs.flatMap(({ node }, paragraph) =>
    [...drawingsIn(node)].flatMap(({ position }, at) => {
      // Drawings are named by their number within the paragraph, counted before any is left out:
      // if a picture comes first and a linked chart second, the chart is `#drawing@1`.
      const place = { paragraph, id: `#drawing@${at}` };
      const part = chartPartOf(document, place);
      const target = part && linkedWorkbook(parts, part);
      const name = attribute(first(position, 'docPr'), 'name') ?? tr('Chart');
      return part && target ? [{ place, part, target, name }] : [];
    }),
  );
}

/** Asked while a document opens, which may have many paragraphs. */
export const hasChartsToUpdate = ({ session: { document } }: Pick<WordRooms, 'session'>): boolean => {
  const parts = new StagedParts(document.package);
  // Goes by the names of parts, which spares a walk through the paragraphs. A name such as
  // /word/charts/chart1.xml fits, /word/charts/style1.xml doesn't. The relationships are asked
  // before updatesItself, so charts without anything external are passed over early.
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
  // The search for the text comes first so that linkedTables runs only where a field may exist. It
  // lets too much through, since HYPERLINK followed by a space contains the same letters;
  // linkedTables then decides.
  return (
    hasOldCharts || (partIncludesAny(source, model.part, ['LINK ']) && linkedTables(document).length > 0)
  );
}

/**
 * True for C:\a\b.xlsx, \\server\b.xlsx and /home/b.xlsx; false for b.xlsx, ..\b.xlsx and
 * C:b.xlsx, where no slash follows the drive.
 */
const isWholePath = (file: string) => /^(?:[a-z]:)?[\\/]/i.test(file);

/**
 * The addresses of the tables' workbooks, as charts name them, so that one file is listed once. A workbook beside the
 * document comes first where it did when the table was made, else where the other one is gone.
 */
async function tableTargets(view: WordRooms, tables: readonly LinkedTable[]): Promise<readonly string[]> {
  const { docId, addressedFrom } = view;
  const places = tables.map(({ file }) => {
    // A name that isn't a whole path is only encoded. It gets no `beside`, so the choice below
    // leaves it as it is.
    if (!isWholePath(file)) return { own: encodeURI(file) };
    const { path, beside } = readMarkedPath(file);
    const own = linkedFileAddress(path, addressedFrom);
    return { own, beside: encodeURI(beside ?? fileNameOf(path)), isMarked: beside !== undefined };
  });
  // The states of files are asked only if some table's own address differs from the one beside the
  // document, and only if the document has an address from which to look.
  const isElsewhere = places.some(({ own, beside }) => beside && own !== beside);
  if (!addressedFrom || !isElsewhere) return places.map(({ own }) => own);
  // Each table gets exactly two entries, its own address twice if it has no other, so that the
  // table at 3 finds its states at 6 and 7. Leaving an entry out would shift the states of all
  // tables behind it.
  const targets = places.flatMap(({ own, beside = own }) => [own, beside]);
  const states = await kestro().request(IPC.linkedFileStates, { docId, targets });
  return places.map(({ own, beside, isMarked }, at) => {
    const isThere = /^(?:open|there)$/.test(states[2 * at + 1]!);
    // A file beside the document wins if it is there and the path was marked so. Without the mark
    // it wins only if the table's own file is missing; if both exist, the own one stays.
    return beside && isThere && (isMarked || states[2 * at] === 'missing') ? beside : own;
  });
}

/**
 * The number in linkedTables, which holds only while the document has the same linked tables in
 * the same order. An id from links() has to be used before tables are added or removed.
 */
const tableId = (at: number) => `table ${at}`;

/** The ids of linked cells in which the selection lies, and of all that is linked in it. */
export function selectedLinks(view: Pick<WordRooms, 'session' | 'selection'>): ReadonlySet<string> {
  const { document } = view.session;
  const { start, end } = ordered(view.selection);
  // A mere caret selects no chart. Otherwise each linked chart counts whose paragraph is touched,
  // even if the selection covers only some letters beside it.
  const charts = isCaret(view.selection)
    ? []
    : linkedCharts(view).filter(
        ({ place: { paragraph } }) => paragraph >= start.paragraph && paragraph <= end.paragraph,
      );
  // A selection that ends exactly where the field starts still touches it, but one that starts
  // where the field ends doesn't. So a caret directly before the field counts and one directly
  // behind it doesn't. Fields with neither a path nor text are left out.
  const touched = linkedTables(document).map(
    ({ range, path, isText }) =>
      (path !== undefined || isText) && !isBefore(end, range.start) && isBefore(start, range.end),
  );
  return new Set([
    ...charts.map(({ part }) => part),
    ...touched.flatMap((isTouched, at) => (isTouched ? [tableId(at)] : [])),
  ]);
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

/**
 * A change with a doubt is carried out all the same; the doubt is only told afterwards.
 */
interface TableChange {
  readonly command: WordCommand;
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
  // There is nothing that could be written anew here. The caller takes undefined as cells that
  // weren't found and tells the person that the table stays.
  if (!table.path && !table.isText) return undefined;
  // Loaded only when cells are really read, so that opening a document doesn't wait for it.
  const { linkedCells } = await import('#xlsx/embedded/linked-cells.ts');
  const { document } = session;
  // The labels kept with the document for these cells come first, and those read from the table
  // itself stand in where there are none. They are what lets linkedCells look for cells that have
  // moved.
  const known = labelsOfValue(document.model, table.cells ?? '') ?? labelsOfTable(table);
  const found = linkedCells(bytes, table.cells, region(), known);
  const made = found && (await readWeb(found.html)).find(block => block.kind === 'table');
  if (!made) return undefined;
  const { item, labels } = found;
  // A whole table is written anew and its code names the cells where they were found; labels are
  // kept only for single values.
  if (table.path) return { command: rewriteLinkedTable(table, codeFor(table, code, item), made) };
  const text = textOfTable(made);
  // Labels can be kept only for one cell that has a name. For anything else the text is replaced,
  // and the code goes on naming the cells as before.
  if (!item || !labels || !isSingle(made)) return { command: rewriteLinkedText(table, code, text) };
  // A link that wasn't updated may still name these cells, and mean others by its words.
  const isTaken = item !== table.cells && staying.has(item);
  // Labels are kept under the name of the cells, so two links with different meanings mustn't
  // share one. If the name is taken, the same cell is written the other way: Sheet1!B2 becomes
  // Sheet1!B2:B2, and Sheet1!B2:B2 becomes Sheet1!B2.
  const own = !isTaken
    ? item
    : item.includes(':')
      ? item.replace(/:.*/, '')
      : `${item}:${item.replace(/.*!/, '')}`;
  // The labels are stored under the very name that the code gets, and both in one command, so that
  // the next update finds the labels by the cells in the code.
  const command = together(
    keepValueLabels(own, labels),
    rewriteLinkedText(table, codeFor(table, code, own), text),
  );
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

/**
 * links() hands out ids, and update, lead and break give them back to the shared `edit`, which
 * finds the charts and tables anew and matches them by id. They differ only in the LinkChange that
 * they pass.
 */
export function wordLinks(view: WordRooms): LinkEditor {
  // First gathers a command for each wanted link, then runs them all within a single editOnce. The
  // answer holds sentences for the person: tables that were left alone, and changes that are in
  // doubt.
  const edit = async (
    step: string,
    links: readonly DocumentLink[],
    change: LinkChange,
  ): Promise<readonly string[]> => {
    await readyWorkbooks();
    const wanted = new Map(links.map(link => [link.id, link]));
    const refused: string[] = [];
    const commands = linkedCharts(view).flatMap(({ part, place }) => {
      const link = wanted.get(part);
      return link ? [editChart(place, { change: change.chart(link) })] : [];
    });
    const tables = linkedTables(view.session.document);
    // The cells of tables that keep their present text; withCells avoids their names. A table that
    // names no cells adds undefined, which matches no found item.
    const staying = new Set(tables.filter((_, at) => !wanted.has(tableId(at))).map(({ cells }) => cells));
    // One table after the other, so that the commands lie in the order of the document, on which
    // running them backwards relies.
    for (const [at, table] of tables.entries()) {
      const link = wanted.get(tableId(at));
      const changed = link && (await change.table(table, link, staying));
      if (changed?.doubt) refused.push(changed.doubt);
      if (changed) commands.push(changed.command);
      else if (link)
        refused.push(tr('{cells} couldn’t be found. The table stays as it is.', { cells: link.what }));
    }
    view.editOnce(step, edited => {
      // From the last one up: what a line shows moves what stands behind.
      for (const command of commands.toReversed()) command(edited);
      return undefined;
    });
    return refused;
  };
  // An address that can't be read as a file, or that has no path, is used as it stands.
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
    // Identifies the open story, for the ids of links count only within it.
    get part() {
      const { part, address } = view.session.document.story;
      return `${part} ${address}`;
    },
    links: async () => {
      const tables = linkedTables(view.session.document);
      const targets = await tableTargets(view, tables);
      // A chart's id is its part and a table's id is its number, the same ids that selectedLinks
      // gives. `targets` runs parallel to `tables`, hence the shared index. Tables with neither a
      // path nor text are marked as fixed, as their cells can't be fetched.
      return [
        ...linkedCharts(view).map(({ part, target, name }) => ({
          id: part,
          target,
          what: name,
          ...(updatesItself(new StagedParts(view.session.document.package), part) && { updatesItself: true }),
        })),
        ...tables.map(({ cells = tr('Table'), path, isText }, at) => ({
          id: tableId(at),
          target: targets[at]!,
          what: cells,
          ...(!path && !isText && { isFixed: true }),
        })),
      ];
    },
    update: links => {
      // The bytes are kept by id, because `edit` hands a change only the link. Each link that
      // comes back is one of those given in, so a lookup can't miss.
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
        // Unlike an update, this writes the new file into the code even if the old name wasn't a
        // whole path. For fixed tables only the field is led to the other file, and what they show
        // stays until something else renews it.
        table: (table, _, staying) =>
          table.path || table.isText
            ? withCells(view, table, { bytes, code: codeWithFile(table.code, path), staying })
            : { command: leadLinkedField(table, path) },
      });
    },
    break: links =>
      edit(tr('Break Links'), links, {
        // Null takes the link away, where the other two changes give the workbook's bytes.
        chart: () => ({ link: null }),
        table: table => ({ command: breakLinkedTable(table) }),
      }),
  };
}
