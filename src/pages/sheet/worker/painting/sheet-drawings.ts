// Pictures and shapes of the sheet in front, laid out again when its lines or its drawing change. Pictures are decoded
// beside the painting, and shown when they are ready.
import type { TextMeasurer } from '#types/text-measurer.ts';
import { pixelsPerPoint } from '#types/units.ts';
import { KeptCharts } from '#xlsx/drawings/kept-charts.ts';
import { noteBoxes } from '#xlsx/drawings/note-boxes.ts';
import { backgroundPicture, sheetObjects, showsCells } from '#xlsx/drawings/sheet-objects.ts';
import type { GridLook } from '#xlsx/grid/cells/grid-look.ts';
import type { SheetObjects } from './cells-layer.ts';
import { type DecodePicture, PictureStore } from './picture-store.ts';

export class SheetDrawings {
  readonly #measure: TextMeasurer;
  readonly #ready: () => void;
  #last:
    | {
        readonly look: GridLook;
        readonly allNotes: boolean;
        readonly lists: ReadonlyMap<string, number>;
        readonly objects: SheetObjects | undefined;
      }
    | undefined;

  #charts = new KeptCharts();
  #lists: ReadonlyMap<string, number> = new Map();
  readonly #decode: DecodePicture;
  readonly #pictures: PictureStore;

  /**
   * `ready` is called when pictures can be shown that couldn't before; `share` gives the bytes that all of them may
   * take.
   */
  constructor(measure: TextMeasurer, decode: DecodePicture, ready: () => void, share?: () => number) {
    this.#measure = measure;
    this.#decode = decode;
    this.#ready = ready;
    this.#pictures = new PictureStore(decode, () => this.#showAnew(), share);
  }

  /** Another record tells that the same objects are to be painted again. */
  #showAnew(): void {
    if (this.#last?.objects) this.#last = { ...this.#last, objects: { ...this.#last.objects } };
    this.#ready();
  }

  /** The first line that list boxes show, where somebody scrolled them; by the numbers of their shapes. */
  get lists(): ReadonlyMap<string, number> {
    return this.#lists;
  }

  scrollList(shapeId: string, to: number): void {
    this.#lists = new Map(this.#lists).set(shapeId, to);
    this.#ready();
  }

  /** The same record until something changes; nothing for a sheet without objects. Notes lie above the others. */
  of(look: GridLook, allNotes: boolean): SheetObjects | undefined {
    const { book, sheet, geometry } = look;
    const last = this.#last;
    const isSame =
      last?.look.geometry === geometry &&
      last.allNotes === allNotes &&
      last.lists === this.#lists &&
      last.look.sheet.id === sheet.id &&
      last.look.book.package === book.package &&
      (last.look.book === book || !showsCells(book, sheet));
    if (isSame) return last.objects;
    const scale = look.scale * pixelsPerPoint;
    const stays =
      last?.look.geometry === geometry &&
      last.look.scale === look.scale &&
      last.look.sheet.id === sheet.id &&
      last.look.book.package === book.package &&
      last.look.book.date1904 === book.date1904 &&
      last.look.text.locale === look.text.locale;
    if (!stays) this.#charts = new KeptCharts();
    const options = {
      geometry,
      pointsPerUnit: 1 / scale,
      measure: this.#measure,
      locale: look.text.locale,
      charts: this.#charts,
      lists: this.#lists,
      namesPhotos: true,
    };
    const drawn = [...sheetObjects(book, sheet, options), ...noteBoxes(book, sheet, allNotes, options)];
    const background = backgroundPicture(book, sheet);
    // Until it is decoded again, the one that was there goes on being shown.
    const behind = last?.look.sheet.id === sheet.id ? last.objects?.background : undefined;
    const objects =
      drawn.length > 0 || background
        ? { drawn, pictures: this.#pictures, scale, ...(background && behind && { background: behind }) }
        : undefined;
    this.#last = { look, allNotes, lists: this.#lists, objects };
    if (objects && background) void this.#loadBackground(background);
    return objects;
  }

  async #loadBackground(name: string): Promise<void> {
    const asked = this.#last;
    const background = await this.#decode(name).catch(() => undefined);
    const last = this.#last;
    if (!background || !last?.objects || last.look.sheet.id !== asked?.look.sheet.id) return;
    this.#last = { ...last, objects: { ...last.objects, background } };
    this.#ready();
  }
}
