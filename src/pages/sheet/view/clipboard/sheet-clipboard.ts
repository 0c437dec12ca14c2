// Copying and pasting cells: within the workbook, to and from other workbooks of the window, and other programs.
import { packChart, unpackChart } from '#pages/charts/data/copied-chart.ts';
import {
  type ClipboardContent,
  followCopy,
  isCopying,
  readClipboard,
  writeClipboard,
} from '#pages/shared/clipboard/clipboard.ts';
import { fillWithPicture } from '#pages/shared/objects/commands/fill-commands.ts';
import { objectsElsewhere } from '#pages/shared/objects/copied-elsewhere.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { type OuterBook, outerPrefix } from '#pages/sheet/typing/outer-reference.ts';
import { withLinks } from '#pages/sheet/typing/typed-links.ts';
import { putPictures } from '#pages/sheet/view/commands/insert-commands.ts';
import type { NewHome } from '#pages/sheet/worker/actions/clipboard/cut-between-books.ts';
import { tr } from '#types/tr.ts';
import type { CarriedCells } from '#xlsx/edit/clipboard/between-workbooks/carried-cells.ts';
import type { MakeRoom } from '#xlsx/edit/clipboard/insert-cells.ts';
import { cellsOfText } from '#xlsx/edit/clipboard/other-programs/clipboard-text.ts';
import { type PlacedCell, placedTexts } from '#xlsx/edit/clipboard/other-programs/paste-table.ts';
import type { PasteSpecialOptions } from '#xlsx/edit/data/pasting/paste-special.ts';
import { formattedLines } from './html-lines.ts';
import { cellsAndPictures, cellsOfHtml } from './html-table.ts';
import { askForCells, offerCells, otherOffer, takeCells, withdrawCells } from './other-windows.ts';

/** Where the cells come from that a paste would bring. */
export type PasteSource = 'cells' | 'table' | 'text' | 'nothing';

interface Copied {
  readonly view: SheetEditor;
  readonly text: string;
  readonly cut: boolean;
  /** The cells themselves, once their workbook is closed. */
  readonly kept?: Promise<CarriedCells | undefined>;
}

/** What was copied last in this window; other workbooks ask its view for the cells. */
let last: Copied | undefined;

/** The workbooks between which cells moved last: one step in each of them. */
let moved: { readonly from: SheetEditor; readonly to: SheetEditor } | undefined;

const isHeld = ({ view, kept }: Copied) => kept !== undefined || view.sheet?.holdsCopied === true;

const carry = async (copied: Copied | undefined): Promise<CarriedCells | undefined> =>
  copied?.kept ?? copied?.view.client.run('carryCopied');

const asCopied = (cells: CarriedCells | undefined) => cells && { ...cells, leaving: undefined };

/** What was cut is in another workbook now. */
async function leave({ view, cut, kept }: Copied, home: NewHome): Promise<void> {
  if (!cut || kept) return;
  const { client } = view;
  const linked = (await client.run('isCutRead')) ? await linkTo(view, home) : { links: [] };
  // Without the other workbook, formulas here need the cells.
  if (linked) await client.run('leaveCopied', home, linked.links);
}

/** What the workbook has to read before its formulas can name cells of the other one. */
const linkTo = ({ client, docId }: SheetEditor, book: OuterBook & { readonly sheet: string }) =>
  withLinks(client, docId, `=${outerPrefix(book, book.sheet)}A1`);

const withFormulas: readonly PasteSpecialOptions['part'][] = [
  'all',
  'allButBorders',
  'formulas',
  'formulasAndNumberFormats',
];

const sameText = (one: string, other: string) => one.replace(/\s+$/, '') === other.replace(/\s+$/, '');

const isOffered = (text: string): boolean => {
  const offer = otherOffer();
  return offer !== undefined && text !== '' && sameText(offer.text, text);
};

/** For documents of other kinds: cells as they were copied in this window or another one, else those of a table or text. */
export async function cellsOnClipboard(): Promise<CarriedCells | readonly PlacedCell[] | undefined> {
  const { text = '', html } = await readClipboard();
  const isHere = last && isHeld(last) && sameText(last.text, text);
  const carried = isHere ? await carry(last) : isOffered(text) ? await askForCells() : undefined;
  const table = carried ?? (html ? cellsOfHtml(html) : undefined);
  return table ?? (text ? placedTexts(cellsOfText(text)) : undefined);
}

export class SheetClipboard {
  readonly #view: SheetEditor;

  constructor(view: SheetEditor) {
    this.#view = view;
  }

  copy(cut: boolean): Promise<void> {
    return followCopy(Promise.resolve(this.#view.typing.pending.after(() => this.#copy(cut))));
  }

  async #copy(cut: boolean): Promise<void> {
    if (this.#view.sheet?.showsChart) return this.#copyShownChart();
    if (this.#view.objects.selected().length > 0) return this.#copyObjects(cut);
    const copied = await this.#view.client.run(cut ? 'cutSelection' : 'copySelection');
    const { text } = copied;
    last = { view: this.#view, text, cut };
    offerCells(
      { text, cut },
      { carry: () => carry(last), leave: home => last && this.#view.do(leave(last, home)) },
    );
    await writeClipboard(copied);
  }

  async #copyShownChart(): Promise<void> {
    const { client } = this.#view;
    const copied = await client.run('copyShownChart');
    const chart = await client.run('carryChart');
    if (copied && chart) await writeClipboard({ own: { objects: copied.bytes, chart: packChart(chart) } });
  }

  async #copyObjects(cut: boolean): Promise<void> {
    const { client, diagrams } = this.#view;
    const item = diagrams.copyItem(cut);
    if (item) return item;
    const { bytes } = await client.run('copyObjects');
    const chart = await client.run('carryChart');
    const picture = await client.run('selectedPicture');
    await writeClipboard({ ...picture, own: { objects: bytes, ...(chart && { chart: packChart(chart) }) } });
    if (cut) await client.run('removeObjects', 'cut');
  }

  /** Copied cells come back with formulas and formats; tables of other programs keep their look. */
  async paste(event?: ClipboardEvent): Promise<void> {
    let done: Promise<void> | undefined;
    // The worker keeps the order of what it is asked: nobody waits until it is done.
    await this.#view.typing.pending.bring(contentOf(event), read => {
      done = this.#put(read);
    });
    return done;
  }

  async #put({ text = '', html, picture, pictureSize, pictures, own }: PastedContent): Promise<void> {
    const { client, typing } = this.#view;
    if (typing.active) return typing.insert(text);
    if (own?.objects) return client.run('pasteCopied', own.objects);
    const chart = unpackChart(own?.chart);
    if (chart) return client.run('pasteChart', chart);
    const shapes = own && !(own.word && text.trim()) ? await objectsElsewhere(own) : undefined;
    if (shapes) return client.run('pasteCopied', shapes);
    // What is typed behind a paste waits for nothing but pictures.
    const table = html?.includes('data:image/') ? await cellsAndPictures(html) : html && cellsOfHtml(html);
    // Shapes of a slide also bring the text that stands in them.
    if (picture && own?.slides && !table) return putPictures(this.#view, [picture], { size: pictureSize });
    const cells = this.#copiedCells(text);
    if (cells === 'own' && this.#view.charts.facts) return client.run('pasteIntoChart');
    if (cells === 'own') return client.run('pasteOwn');
    if (cells) return this.#pasteFrom(cells);
    if (await this.#pasteFromWindow(text)) return;
    const texts = placedTexts(text ? cellsOfText(text) : []);
    const lines = table ?? (html && formattedLines(html, texts));
    if (lines) return client.run('pasteTable', lines);
    if (text) return client.run('paste', text);
    // A chart, or the element of it that is chosen, takes a picture for its fill.
    if (picture && this.#view.charts.facts) return fillWithPicture(this.#view.charts, tr('Paste'), picture);
    if (picture) return putPictures(this.#view, pictures ?? [picture], { size: pictureSize });
  }

  /** Of copied cells the part that is asked for, of all else the text. */
  async pastePart(options: PasteSpecialOptions): Promise<void> {
    const { client } = this.#view;
    const { text = '' } = await readClipboard();
    const cells = this.#copiedCells(text);
    if (cells === 'own') return client.run('pastePart', options);
    if (cells) return this.#pasteFrom(cells, options);
    if (await this.#pasteFromWindow(text, options)) return;
    if (text) return client.run('paste', text);
  }

  async pasteText(): Promise<void> {
    const { text } = await readClipboard();
    if (text) await this.#view.client.run('paste', text);
  }

  async source(): Promise<PasteSource> {
    const { text = '', html } = await readClipboard();
    if (this.#copiedCells(text) || isOffered(text)) return 'cells';
    if (html && cellsOfHtml(html)) return 'table';
    return text ? 'text' : 'nothing';
  }

  /** The clipboard tells by its text whether it still holds the cells that were copied last. */
  #copiedCells(text: string): 'own' | Copied | undefined {
    if (!last || !isHeld(last) || !sameText(last.text, text)) return undefined;
    return last.view === this.#view ? 'own' : last;
  }

  /** What is marked as copied, here or in the workbook from which it would come. */
  get marked(): 'cells' | 'lines' | undefined {
    return this.#view.sheet?.copying ?? (last?.kept ? undefined : last?.view.sheet?.copying);
  }

  /** Puts it between the cells that are there. */
  async insert(move: MakeRoom): Promise<void> {
    const { client, sheet } = this.#view;
    if (sheet?.copying || !last) return client.run('insertCopied', move);
    const copied = last;
    const carried = await carry(copied);
    if (!carried) return;
    if (carried.leaving) return this.#move(carried, home => this.#leave(copied, home), move);
    await this.#tellLost(carried, () => client.run('insertCarried', carried, move));
  }

  /**
   * Takes back or makes again the last step. Where it moved cells from or to another workbook, they leave or come back there,
   * too, unless something else was done in it since.
   */
  async step(way: 'undo' | 'redo'): Promise<void> {
    const { client, typing, host } = this.#view;
    const isFrom = moved?.from === this.#view;
    const other = isFrom || moved?.to === this.#view ? moved![isFrom ? 'to' : 'from'] : undefined;
    if (!other) return client.run(way);
    const asked = [client, other.client].map(each => each.run('movesBetweenBooks', way));
    await typing.pending.bring(Promise.all(asked), ([isMove, isLastThere]) => {
      void client.run(way);
      if (isMove && isLastThere) void other.client.run(way);
      else if (isMove && way === 'undo' && !isFrom) {
        host.notify(
          tr('The workbook of the cut cells was changed since. Undo there, too, to get them back.'),
        );
      }
    });
  }

  /** Formulas that mean nothing here are values afterwards. */
  async #tellLost(cells: CarriedCells, paste: () => Promise<void>): Promise<void> {
    const { client, host } = this.#view;
    const count = await client.run('countLost', cells);
    await paste();
    if (count === 0) return;
    host.notify(
      tr('Formulas that became values: {count}. They name sheets, names or tables of their workbook.', {
        count,
      }),
    );
  }

  async #pasteFrom(copied: Copied, options?: PasteSpecialOptions): Promise<void> {
    const carried = await carry(copied);
    if (!carried) return;
    if (carried.leaving && !options) await this.#move(carried, home => this.#leave(copied, home));
    else await this.#take({ ...carried, leaving: undefined }, options);
  }

  async #leave(copied: Copied, home: NewHome): Promise<void> {
    await leave(copied, home);
    moved = { from: copied.view, to: this.#view };
  }

  /** Cells that were cut elsewhere: only what arrived leaves its old place. */
  async #move(cells: CarriedCells, leave: (home: NewHome) => unknown, room?: MakeRoom): Promise<void> {
    const { client } = this.#view;
    const { from, leaving } = cells;
    const linked = from && leaving?.readsBack ? await linkTo(this.#view, from) : { links: [] };
    if (!linked) return;
    await this.#tellLost(cells, async () => {
      const home = await client.run('moveCarried', cells, linked.links, room);
      if (home) await leave(home);
    });
  }

  async #take(cells: CarriedCells, options?: PasteSpecialOptions): Promise<void> {
    const { client, docId } = this.#view;
    const { from } = cells;
    if (options?.part !== 'links' || !from) {
      const paste = () => client.run('pasteCarried', cells, options);
      return !options || withFormulas.includes(options.part) ? this.#tellLost(cells, paste) : paste();
    }
    const linked = await withLinks(client, docId, `=${outerPrefix(from, from.sheet)}A1`);
    // The person may have chosen another file.
    if (linked) await client.run('pasteLinked', cells, linked.text.slice(1, -'A1'.length), linked.links);
  }

  /** Whether another window of the application had the cells. */
  async #pasteFromWindow(text: string, options?: PasteSpecialOptions): Promise<boolean> {
    const offer = otherOffer();
    const carried = offer && isOffered(text) ? await askForCells() : undefined;
    if (!carried) return false;
    if (carried.leaving && !options) await this.#move(carried, takeCells);
    else await this.#take({ ...carried, leaving: undefined }, options);
    return true;
  }

  /**
   * The view is about to close. Cells that were copied there can still be pasted as they are: the result settles once the
   * worker has given them.
   */
  close(): Promise<unknown> | undefined {
    if (moved?.from === this.#view || moved?.to === this.#view) moved = undefined;
    if (last?.view !== this.#view) return undefined;
    const copied = last;
    const forget = () => {
      if (last?.view !== this.#view) return;
      last = undefined;
      withdrawCells();
    };
    if (!isHeld(copied)) {
      forget();
      return undefined;
    }
    // What was cut stays in the closed workbook.
    const kept = carry(copied).then(asCopied, () => undefined);
    last = { ...copied, kept };
    return kept.then(cells => cells ?? forget());
  }
}

type PastedContent = Pick<ClipboardContent, 'text' | 'html' | 'picture' | 'pictureSize' | 'pictures' | 'own'>;

/** A paste by key or by the browser's menu brings its content along. */
async function contentOf(event?: ClipboardEvent): Promise<PastedContent> {
  const given = isCopying() ? undefined : event?.clipboardData;
  const [text, html] = [given?.getData('text/plain'), given?.getData('text/html')];
  // Drawings of documents come without a text.
  const isText = text && given?.files.length === 0;
  return isText ? { ...(text && { text }), ...(html && { html }) } : readClipboard(event);
}
