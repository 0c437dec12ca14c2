// What a Word document takes from workbooks, as the pane of linked files shows it: numbers of charts, and tables of cells.
import { updatesItself } from '#charts/create/linked-workbook.ts';
import type { ChartEdit } from '#charts/edit/chart-edit.ts';
import { toBase64 } from '#core/bytes/base64.ts';
import { linkedFilePath, readLinkedFile } from '#core/linked-files/linked-file.ts';
import { markedPath } from '#core/linked-files/path-beside.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { isBefore, isCaret, ordered } from '#docx/edit/document/positions.ts';
import { isTextBox, sameStory } from '#docx/edit/document/story-name.ts';
import { editChart } from '#docx/edit/objects/charts/chart-commands.ts';
import {
  breakLinkedTable,
  codeWithFile,
  type LinkedTable,
  leadLinkedField,
  linkedTables,
} from '#docx/edit/references/linked/linked-tables.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { StoryEdit } from '#docx/editor/editor-session.ts';
import { readyWorkbooks } from '#pages/charts/data/ready-workbooks.ts';
import { refusalOf } from '#pages/charts/data/stored-data.ts';
import type { DocumentLink, LinkEditor } from '#pages/shared/links/link-editor.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { tr } from '#types/tr.ts';
import { type TableChange, withCells } from './fresh-cells.ts';
import { type LinkedStory, linkedStories, linksIn } from './linked-stories.ts';
import { isWholePath, tableTargets } from './table-files.ts';

/** The ids of linked cells in which the selection lies, and of all that is linked in it. */
export function selectedLinks({
  session,
  selection,
}: Pick<WordRooms, 'session' | 'selection'>): ReadonlySet<string> {
  const { charts, tables } = linksIn(session.document);
  const { start, end } = ordered(selection);
  // A chart counts as soon as the selection touches its paragraph, even if it ends before the
  // drawing. A mere caret never selects one.
  const selected = charts.filter(
    ({ place: { paragraph } }) =>
      !isCaret(selection) && paragraph >= start.paragraph && paragraph <= end.paragraph,
  );
  // The start of a range belongs to it and the end doesn't: for cells from offset 4 to 6, a caret
  // at 4 or 5 counts and one at 6 doesn't. Tables with neither a path nor text are left out.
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

/** What changes in a story, from its last link up: what a line shows moves what stands behind. */
const changingLinks =
  (charts: readonly WordCommand[], tables: ReadonlyMap<number, TableChange['command']>): WordCommand =>
  edited => {
    // Tables are read again from the document being edited, and the numbers have to be those that
    // `linkedTables` gave when the change was prepared.
    const now = linkedTables(edited.document);
    // The map was filled in ascending order, so reversing it goes from the last table up, and the
    // ranges in `now` that are still to be used stay valid.
    for (const [at, command] of [...tables].toReversed()) command(now[at]!)(edited);
    for (const command of charts.toReversed()) command(edited);
    return undefined;
  };

/** The open story's edits are checked as all others are; the rest joins them. */
function editLinks(view: WordRooms, step: string, edits: readonly StoryEdit[]): void {
  const { story } = view.session.document;
  const own = edits.find(each => sameStory(each.story, story));
  const others = edits.filter(each => each !== own);
  // With a single story, the open one, an ordinary edit is enough; without any edits no step is
  // made.
  if (others.length === 0) {
    if (own) view.editOnce(step, own.command);
    return;
  }
  const joins = 'links';
  const editOwn = () => own && view.editOnce(step, own.command, { joins });
  // Closing the step before and after keeps `joins` to the edits of this one run: neither an
  // earlier step nor a later run of links is drawn into it.
  view.session.closeStep();
  // Text boxes are named by their places in the text, which may move.
  if (isTextBox(story)) editOwn();
  view.editStories(step, others, joins);
  if (!isTextBox(story)) editOwn();
  view.session.closeStep();
}

/**
 * Without `edit` nothing in the story changes. Both fields can be set, as when one link is refused
 * and another changes, or when a change comes with a doubt.
 */
interface ChangedStory {
  readonly edit?: StoryEdit;
  /** What the person has to hear of it. */
  readonly refused: readonly string[];
}

/** What becomes of the wanted links of one story. */
async function changeIn(
  { document, charts, tables }: LinkedStory,
  wanted: ReadonlyMap<string, DocumentLink>,
  change: LinkChange,
  staying: ReadonlySet<string | undefined>,
): Promise<ChangedStory> {
  const refused: string[] = [];
  const changedCharts: WordCommand[] = [];
  for (const { part, place, name } of charts) {
    const link = wanted.get(part);
    if (!link) continue;
    const edit = change.chart(link);
    // Each chart is asked before anything is edited; a refused one is reported by name and left
    // out, while the others go on.
    const refusal = await refusalOf({ parts: new StagedParts(document.package), part }, edit);
    if (refusal === undefined) changedCharts.push(editChart(place, { change: edit }));
    else refused.push(`${name}: ${refusal}`);
  }
  const changedTables = new Map<number, TableChange['command']>();
  // `at` counts all tables of the story, not just the wanted ones, since `changingLinks` looks
  // them up by it: if only the third is wanted, its key is 2.
  for (const [at, [id, table]] of tables.entries()) {
    const link = wanted.get(id);
    if (!link) continue;
    const changed = await change.table(table, link, staying);
    if (changed) changedTables.set(at, changed.command);
    else
      refused.push(
        tr('{cells} couldn’t be found. The document goes on showing what it had.', { cells: link.what }),
      );
    // A doubt doesn't stop the change: the command is already in the map, and the person hears of
    // it besides.
    if (changed?.doubt) refused.push(changed.doubt);
  }
  if (changedCharts.length + changedTables.size === 0) return { refused };
  return { refused, edit: { story: document.story, command: changingLinks(changedCharts, changedTables) } };
}

/**
 * Update, change of source and breaking all run through here. What becomes of each link is worked
 * out first, story by story, and then `editLinks` applies it all as one step. The answer is what
 * the person has to be told, in the document's order; it is empty if all went well.
 */
async function changeLinks(
  view: WordRooms,
  step: string,
  links: readonly DocumentLink[],
  change: LinkChange,
): Promise<readonly string[]> {
  await readyWorkbooks();
  const wanted = new Map(links.map(link => [link.id, link]));
  const stories = linkedStories(view.session.document);
  // Taken over all stories, not just the one being changed. If A1:B2 is to be changed and C1
  // isn't, the set holds C1 alone; a table without named cells adds `undefined`.
  const staying = new Set(
    stories.flatMap(({ tables }) => tables.flatMap(([id, { cells }]) => (wanted.has(id) ? [] : [cells]))),
  );
  const changed: ChangedStory[] = [];
  for (const story of stories) changed.push(await changeIn(story, wanted, change, staying));
  editLinks(
    view,
    step,
    changed.flatMap(({ edit }) => edit ?? []),
  );
  return changed.flatMap(({ refused }) => refused);
}

export function wordLinks(view: WordRooms): LinkEditor {
  // An address that can't be read as a linked file, or gives no path, is returned as it is.
  const pathTo = (address: string) => {
    const file = readLinkedFile(address);
    const path = file && linkedFilePath(file, view.addressedFrom);
    return path ? markedPath(path, view.addressedFrom) : address;
  };
  /** Other programs are to find the same file. */
  const codeTo = ({ file, code }: LinkedTable, target: string) =>
    isWholePath(file) ? codeWithFile(code, pathTo(target)) : code;
  // Getters, so that each question is answered by the view as it is then and not as it was when
  // the editor was made.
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
      // `targets` has one address per table, in the order of the stories and their tables. This
      // walk has to keep that order, as each table takes the next address with `shift`: with two
      // tables in the body and one in a header, the third goes to the header's.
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
      // Here each link brings the bytes of its own file, while in `lead` one file serves all
      // links.
      const files = new Map(links.map(([{ id }, { bytes }]) => [id, bytes]));
      const changed = links.map(([link]) => link);
      return changeLinks(view, tr('Update Links'), changed, {
        chart: ({ id }) => ({ link: toBase64(files.get(id)!) }),
        table: (table, { id, target }, staying) =>
          withCells(view, table, { bytes: files.get(id)!, code: codeTo(table, target), staying }),
      });
    },
    lead: (links, { address, bytes }) => {
      const path = pathTo(address);
      return changeLinks(view, tr('Change Source'), links, {
        chart: () => ({ link: toBase64(bytes), linkSource: address }),
        // A table with neither path nor text, shown as `isFixed` in the list, has only its field
        // led to the new file; no new cells are read for it.
        table: (table, _, staying) =>
          table.path || table.isText
            ? withCells(view, table, { bytes, code: codeWithFile(table.code, path), staying })
            : { command: now => leadLinkedField(now, path) },
      });
    },
    break: links =>
      changeLinks(view, tr('Break Links'), links, {
        chart: () => ({ link: null }),
        // There is a command for each table, so breaking never reports cells that couldn't be
        // found.
        table: () => ({ command: breakLinkedTable }),
      }),
  };
}
