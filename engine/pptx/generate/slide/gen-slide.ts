// One slide of a new presentation while a script builds it: every call adds an element and gives the slide back.
import type { LayoutPlaceholder } from '#pptx/generate/layouts/analyze-layouts.ts';
import { elementXml } from '#pptx/generate/markup/element.ts';
import { type Coordinate, coordToEmu, type TransformSpec } from '#pptx/generate/markup/lengths.ts';
import { type DrawingFillSpec, fillXml } from '#pptx/generate/markup/paint.ts';
import type { Paragraph } from '#pptx/generate/markup/paragraphs.ts';
import type { HyperlinkSpec } from '#pptx/generate/markup/runs.ts';
import {
  type Adjustment,
  type CropSpec,
  emitPicture,
  emitShape,
  type PictureSpec,
  type SlotSpec,
  slotXml,
} from '#pptx/generate/markup/shapes.ts';
import { type CellSpec, emitTable, type TableParts, usualRowEmu } from '#pptx/generate/markup/tables.ts';
import { type BodyStyle, buildTextBody } from '#pptx/generate/markup/text-body.ts';
import type { GenPresentation } from '#pptx/generate/presentation/gen-presentation.ts';
import { addMediaPart } from '#pptx/stored/media/add-media.ts';
import type { Picture } from '#shapes/pictures/picture-data.ts';
import { type ChartOptions, type ChartSeries, chartOperations } from './chart-input.ts';
import {
  checkedOptions,
  type EffectOptions,
  effectKeys,
  extractBodyStyle,
  type FillInput,
  type FrameOptions,
  frameKeys,
  given,
  type LineInput,
  textKeys,
  textStyleOf,
  toEffectSpec,
  toFillSpec,
  toLineSpec,
} from './options.ts';
import { containBox, coverCrop, type ImageSource, isImageSource, resolveImage } from './picture-source.ts';
import {
  type LinkInput,
  resolveParagraphs,
  type StyledText,
  slideLinkOf,
  type TextContent,
} from './text-input.ts';

/**
 * Scripts can't say `inherit`: only `fillPlaceholder` sets it, when it builds the body of a slot.
 */
export type TextOptions = StyledText & Omit<BodyStyle, 'inherit'>;

interface Look extends EffectOptions {
  readonly fill?: FillInput;
  readonly line?: LineInput;
  /**
   * `#corner` measures it against the shorter side of the shape.
   */
  readonly rectRadius?: Coordinate;
}

export interface TextBoxOptions extends FrameOptions, Look, TextOptions {
  /**
   * Naming any form, even `rect`, stops the element from counting as a plain text box unless
   * `isTextBox` says otherwise.
   */
  readonly shape?: string;
  readonly isTextBox?: boolean;
}

/** How its text looks is said as for a text box, or in `textOptions`. */
export interface ShapeOptions extends FrameOptions, Look, Omit<TextOptions, 'transparency'> {
  readonly adjustments?: readonly Adjustment[];
  readonly text?: TextContent;
  /**
   * These win over the same keys said on the shape itself. Given alone, they also switch off the
   * centered default, as `addShape` shows.
   */
  readonly textOptions?: TextOptions;
}

export interface ImageOptions extends ImageSource, FrameOptions, EffectOptions {
  /** Without one the picture fills its frame. */
  readonly sizing?: {
    /**
     * `cover` keeps the frame and cuts the picture, `contain` keeps the picture whole and shrinks
     * the frame, `crop` keeps the frame and cuts exactly what `crop` says.
     */
    readonly type: 'cover' | 'crop' | 'contain';
    /**
     * Read for the type `crop` alone.
     */
    readonly crop?: CropSpec;
    /**
     * With `h`, the room a `contain` picture must fit into, by default the frame's own size. The
     * result is still centered in the frame; the other types don't read them.
     */
    readonly w?: Coordinate;
    readonly h?: Coordinate;
  };
  readonly rounding?: Coordinate;
  readonly circle?: boolean;
  readonly transparency?: number;
  readonly duotone?: PictureSpec['duotone'];
  readonly line?: LineInput;
  readonly hyperlink?: LinkInput;
  readonly altText?: string;
}

export interface CellInput extends Omit<CellSpec, 'paragraphs' | 'body' | 'fill' | 'borders'> {
  readonly borders?: Partial<Readonly<Record<'left' | 'right' | 'top' | 'bottom', LineInput>>>;
  readonly text?: TextContent;
  readonly options?: TextOptions;
  readonly fill?: FillInput;
}

/**
 * Turning and flipping are left out here and in `tableKeys`, so a script that asks for them gets
 * an error.
 */
export interface TableOptions extends TableParts, Omit<FrameOptions, 'rotate' | 'flipH' | 'flipV'> {
  /**
   * Once given, these widths stand as they are and `w` no longer counts; `rowH` does the same to
   * `h`.
   */
  readonly colW?: readonly Coordinate[];
  readonly rowH?: readonly Coordinate[];
  /** Of every cell that says nothing else. */
  readonly fill?: FillInput;
  /**
   * Merged key by key under the options of each cell, see `#cell`.
   */
  readonly cellOptions?: TextOptions;
  readonly styleId?: string;
  readonly border?: LineInput;
}

/**
 * The forms are told apart by which key is present: `color` is looked for first, then `fill`, and
 * what remains is taken as a picture.
 */
export type Background =
  | { readonly color: string; readonly transparency?: number }
  | (ImageSource & { readonly transparency?: number })
  | { readonly fill: DrawingFillSpec };

/**
 * `checkedOptions` throws on a key that isn't listed, so a new option has to be added both to the
 * interface and to its list here. The same goes for tables and cells.
 */
const imageKeys = [
  ...['data', 'base64', 'bytes', 'path', 'ext', 'sizing', 'rounding', 'circle', 'transparency', 'duotone'],
  ...['line', 'hyperlink', 'altText', ...frameKeys, ...effectKeys],
];
const tableKeys = [
  ...['x', 'y', 'w', 'h', 'colW', 'rowH', 'fill', 'cellOptions', 'styleId', 'border'],
  ...['firstRow', 'firstCol', 'lastRow', 'lastCol', 'bandRow', 'bandCol'],
];

const cellKeys = ['text', 'options', 'fill', 'colspan', 'rowspan', 'anchor', 'margin', 'borders'];
const sides = ['left', 'right', 'top', 'bottom'];

const cellBorders = (borders: NonNullable<CellInput['borders']>): CellSpec['borders'] =>
  Object.fromEntries(
    Object.entries(checkedOptions('borders', borders, sides)).map(([side, line]) => [side, toLineSpec(line)]),
  );

/** Whoever says how far a shape lets through means its fill, which says that itself. */
const shapeTextKeys: readonly string[] = textKeys.filter(key => key !== 'transparency');

/**
 * In EMU, of which an inch has 914,400. It is where a table starts when `x` or `y` is left open.
 */
const halfInch = 457_200;

/**
 * A handle on one slide part: the content lives in the presentation, and only the path and the
 * filled slots are kept here. Most adders check their options, settle the frame and pass an
 * emitter to `#append`; charts go through `pres.edit` and backgrounds through `applyBackground`
 * instead.
 */
export class GenSlide {
  readonly pres: GenPresentation;
  readonly partPath: string;
  /**
   * Holds the placeholder objects themselves, so a second filling is noticed only when the same
   * object is passed again.
   */
  readonly #filled = new Set<LayoutPlaceholder>();

  constructor(pres: GenPresentation, partPath: string) {
    this.pres = pres;
    this.partPath = partPath;
  }

  get builder() {
    return this.pres.builder;
  }
  get widthEmu() {
    return this.pres.widthEmu;
  }
  get heightEmu() {
    return this.pres.heightEmu;
  }

  /** Its place among the slides, from 0, as edits name it. */
  get index(): number {
    // Looked up at each read instead of stored, so it isn't tied to the place the slide had when
    // it was created. It is -1 if the path isn't in the list.
    return this.builder.getSlidePartPaths().indexOf(this.partPath);
  }

  /**
   * Where the layout wants content: a frame for tables, charts and all else that has no placeholder. In inches, since
   * scripts part it: `w / 2 - 0.1`.
   */
  get contentArea(): Readonly<Record<'x' | 'y' | 'w' | 'h', number>> {
    // The area comes in points, 72 to the inch: a width of 648 becomes 9.
    const { left, top, width, height } = this.pres.contentAreaOf(this.partPath);
    return { x: left / 72, y: top / 72, w: width / 72, h: height / 72 };
  }

  /** A text box; with a fill, a line, round corners or a form of its own it is a shape with text. */
  addText(text: TextContent, said: TextBoxOptions = {}): this {
    const options = checkedOptions('addText', said, [
      ...['fill', 'line', 'rectRadius', 'shape', 'isTextBox'],
      ...frameKeys,
      ...effectKeys,
      ...textKeys,
    ]);
    const { fill, line, rectRadius, shape, isTextBox } = options;
    // Nulls were dropped by `checkedOptions`, so `fill: null` doesn't count here, while `{ type:
    // 'none' }` does: it is a fill that was said.
    const isContainer = [fill, line, rectRadius, shape].some(each => each !== undefined);
    const transform = this.#rect(options);
    return this.#append(id =>
      emitShape({
        id,
        name: 'TextBox',
        geometry: shape ?? (rectRadius === undefined ? 'rect' : 'roundRect'),
        ...this.#corner(rectRadius, transform),
        transform,
        fill: toFillSpec(fill),
        line: toLineSpec(line),
        effect: toEffectSpec(options),
        text: { paragraphs: this.#paragraphs(text, options), body: extractBodyStyle({ ...options }) },
        isTextBox: isTextBox ?? !isContainer,
      }),
    );
  }

  /** Fills a slot of the layout, whose place and look the content takes. */
  fillPlaceholder(placeholder: LayoutPlaceholder, content: TextContent | ImageSource): this {
    // A second filling is noted but not refused; the content is still appended.
    if (this.#filled.has(placeholder))
      this.pres.note(
        this,
        `“${placeholder.name || placeholder.type}” was filled twice: one text lies on the other`,
      );
    this.#filled.add(placeholder);
    // Lists are text and so is an object without any picture key, such as `{ text: 'Hi' }`, which
    // falls through to the paragraphs below.
    if (typeof content === 'object' && !Array.isArray(content) && isImageSource(content))
      return this.#fillWithPicture(placeholder, content);
    // No options are passed, so apart from the language no look is set here. With the empty
    // `p:spPr` and `inherit`, place and style are left to the layout.
    const paragraphs = this.#paragraphs(content as TextContent, {});
    return this.#append(id =>
      elementXml(
        'p:sp',
        {},
        elementXml(
          'p:nvSpPr',
          {},
          elementXml('p:cNvPr', { id, name: placeholder.name || `${placeholder.type} Placeholder` }),
          elementXml('p:cNvSpPr', {}, elementXml('a:spLocks', { noGrp: 1 })),
          slotXml(slotOf(placeholder)),
        ),
        elementXml('p:spPr'),
        buildTextBody(paragraphs, { inherit: true }),
      ),
    );
  }

  /** The picture is cut so that it fills the slot. */
  #fillWithPicture(placeholder: LayoutPlaceholder, source: ImageSource): this {
    const { name } = placeholder;
    const image = resolveImage(source, this.pres.readFile);
    // The slot already has its place in the layout, but its proportions are needed to work out the
    // cut.
    const transform = this.pres.placeOf(this.partPath, placeholder);
    return this.#append(id =>
      emitPicture({
        id,
        ...(name && { name }),
        blipRid: this.#embed(image),
        transform,
        crop: coverCrop(image, transform),
        slot: slotOf(placeholder),
        altText: (source as ImageOptions).altText,
      }),
    );
  }

  /** A shape of a preset geometry, in the theme's first accent color where nothing else is said. */
  addShape(geometry: string, said: ShapeOptions = {}): this {
    const options = checkedOptions('addShape', said, [
      ...['adjustments', 'rectRadius', 'fill', 'line', 'text', 'textOptions'],
      ...frameKeys,
      ...effectKeys,
      ...shapeTextKeys,
    ]);
    // A null fill was dropped before this default, so it gives the accent color too. A shape
    // without fill needs `{ type: 'none' }`.
    const { adjustments, rectRadius, fill = 'accent1', line, text, textOptions } = options;
    // Text options said directly on the shape, apart from those of its frame, fill and effects.
    const own = Object.fromEntries(Object.entries(options).filter(([key]) => shapeTextKeys.includes(key)));
    const isAlone = textOptions !== undefined && Object.keys(own).length === 0;
    // Text is centered both ways unless `textOptions` is the only place that speaks of it. `{
    // bold: true }` gives bold centered text, `{ textOptions: { bold: true } }` gives bold without
    // centering, and with both the defaults apply first and `textOptions` wins last.
    const look = isAlone ? textOptions : { align: 'center', anchor: 'middle', ...own, ...textOptions };
    const transform = this.#rect(options);
    // An empty string leaves the shape without a text body, while the number 0 is text.
    const hasText = text !== undefined && text !== '';
    return this.#append(id =>
      emitShape({
        id,
        name: geometry,
        geometry,
        ...(adjustments && { adjustments }),
        ...this.#corner(rectRadius, transform),
        transform,
        fill: toFillSpec(fill),
        line: toLineSpec(line),
        effect: toEffectSpec(options),
        ...(hasText && {
          text: {
            paragraphs: this.#paragraphs(text, look),
            body: extractBodyStyle({ ...look }),
          },
        }),
      }),
    );
  }

  addImage(said: ImageOptions): this {
    const options = checkedOptions('addImage', said, imageKeys);
    const image = resolveImage(options, this.pres.readFile);
    const { sizing = { type: 'cover' }, rounding, hyperlink, line } = options;
    const frame = this.#rect(options);
    // A 400 × 300 picture in a frame of 6 × 3 inches becomes 4 × 3 and moves 1 inch to the right.
    // The slide is passed so that percentages in `sizing` can be resolved. When the picture's size
    // can't be read, the frame stays as it is.
    const transform = sizing.type === 'contain' ? containBox(image, frame, sizing, this) : frame;
    // The same 400 × 300 picture covering 6 × 3 inches loses about 16.7 % at the top and at the
    // bottom. `contain` needs no cut, since its frame already has the picture's proportions.
    const crop =
      sizing.type === 'crop' ? sizing.crop : sizing.type === 'cover' ? coverCrop(image, frame) : undefined;
    return this.#append(id =>
      emitPicture({
        id,
        blipRid: this.#embed(image),
        transform,
        ...this.#corner(rounding, transform),
        circle: options.circle,
        transparency: options.transparency,
        duotone: options.duotone,
        crop,
        line: toLineSpec(line),
        effect: toEffectSpec(options),
        hyperlink: hyperlink === undefined ? undefined : this.#link(slideLinkOf(hyperlink)),
        altText: options.altText,
      }),
    );
  }

  /** Rows of texts or of cells with more to say. */
  addTable(
    given: readonly (readonly (string | number | CellInput | null)[])[],
    said: TableOptions = {},
  ): this {
    const options = checkedOptions('addTable', said, tableKeys);
    if (!Array.isArray(given) || !given.every(Array.isArray))
      throw new Error('addTable takes a list of rows, each a list of cells: [["a", 1], ["b", 2]].');
    // An empty cell of a sheet has no value, and a list may leave one out.
    const rows = given.map(row => Array.from(row, cell => cell ?? ''));
    // `cellOptions` is picked out only to keep it from `emitTable`; `#cell` reads it from
    // `options`. What stays in `rest` is the style and the flags for first, last and banded rows
    // and columns.
    const { x, y, w, h, colW, rowH, border, fill, cellOptions: _, ...rest } = options;
    // The widest row decides, with spans counted: `['a', { colspan: 3 }]` makes 4 columns. The
    // final 1 keeps the count valid for a table without rows.
    const columns = Math.max(
      ...rows.map(row =>
        row.reduce<number>((sum, cell) => sum + (typeof cell === 'object' ? (cell.colspan ?? 1) : 1), 0),
      ),
      1,
    );
    // Percentages are of the slide's width or height. Both take a single argument, so `map` can't
    // pass an index on as the length to measure against.
    const [across, down] = [
      (value: Coordinate) => coordToEmu(value, this.widthEmu),
      (value: Coordinate) => coordToEmu(value, this.heightEmu),
    ];
    const xEmu = x === undefined ? halfInch : across(x);
    // Without `w` the right margin equals the left: `x: 1` on a slide 10 inches wide leaves 8.
    const width = w === undefined ? this.widthEmu - 2 * xEmu : across(w);
    // `h` is shared out evenly: 3 inches over 4 rows make 0.75 each. Without it, or with 0, rows
    // have the usual height.
    const rowHeight = h ? Math.round(down(h) / rows.length) : usualRowEmu;
    const usualFill = toFillSpec(fill);
    return this.#append(id =>
      emitTable({
        ...rest,
        id,
        xEmu,
        yEmu: y === undefined ? halfInch : down(y),
        colWidthsEmu: colW?.map(across) ?? new Array<number>(columns).fill(Math.round(width / columns)),
        rowHeightsEmu: rowH?.map(down) ?? rows.map(() => rowHeight),
        rows: rows.map(row => row.map(cell => this.#cell(cell, options, usualFill))),
        ...(border !== undefined && { defaultBorder: toLineSpec(border) }),
      }),
    );
  }

  #cell(
    cell: string | number | CellInput,
    { cellOptions }: TableOptions,
    usualFill: DrawingFillSpec | undefined,
  ): CellSpec {
    const told = typeof cell === 'object' ? checkedOptions('A cell', cell, cellKeys) : { text: cell };
    const { text = '', options, fill, borders, ...rest } = told;
    // A cell's null still overrides the table's value here and is dropped only by the check below,
    // so `{ bold: null }` switches off a bold set for the whole table.
    const looks = { ...cellOptions, ...options };
    const said = cellOptions || options ? checkedOptions('The text of a cell', looks, textKeys) : undefined;
    // In a table the cell decides where its text stands, not the text.
    const { margin, anchor } = said ?? {};
    // The order matters: `margin` and `anchor` said on the cell itself come later and win over
    // those among its text options. `given` removes undefined values, which would otherwise
    // overwrite them.
    return {
      ...given({ margin, anchor }),
      ...given(rest),
      ...(borders && { borders: cellBorders(borders) }),
      paragraphs: this.#paragraphs(text, said ?? {}),
      ...(said && { body: extractBodyStyle({ ...said }) }),
      fill: toFillSpec(fill) ?? usualFill,
    };
  }

  /** A chart with a workbook of its own, which a person edits as any other. */
  addChart(kind: string, series: readonly ChartSeries[], said: ChartOptions = {}): this {
    // Only nulls are dropped here; unknown options are refused in `chartOperations`.
    const options = given(said);
    const { xEmu, yEmu, wEmu, hEmu } = this.#rect(options);
    const box = { left: xEmu, top: yEmu, width: wEmu, height: hEmu };
    // Edits name a slide by its index, so it is read at the moment of the call. The insertion and
    // the change of data that follows share one frame id, which is how the second finds the chart
    // of the first.
    this.pres.edit(
      chartOperations(this.index, kind, series, options, { box, id: String(this.#freeId()), unit: 'emu' }),
    );
    return this;
  }

  setBackground(background: Background): this {
    // Made before anything is applied, so a picture that can't be read leaves the old background
    // in place.
    const fill = this.#backgroundFill(background);
    // The schema wants the fill before the effect list.
    const properties = elementXml('p:bgPr', {}, fillXml(fill), elementXml('a:effectLst'));
    this.pres.applyBackground(this.partPath, elementXml('p:bg', {}, properties));
    return this;
  }

  #backgroundFill(said: Background): DrawingFillSpec {
    // The checks below ask whether a key is present, so nulls must go first: `{ color: null, path:
    // 'a.png' }` is a picture.
    const background = given(said);
    // The whole object is passed, so `transparency` goes along and any other key is refused. The
    // result can't be undefined, because `toFillSpec` returns that for undefined alone.
    if ('color' in background) return toFillSpec(background)!;
    if ('fill' in background) return toFillSpec(background.fill)!;
    const image = resolveImage(background, this.pres.readFile);
    const { transparency } = background;
    return {
      type: 'image',
      blipRid: this.#embed(image),
      ...(transparency !== undefined && { transparency }),
    };
  }

  /** What a script leaves open of a frame is the layout's place for content. */
  #rect({ x, y, w, h, rotate, flipH, flipV }: FrameOptions): TransformSpec {
    // Looked up only if a side is missing, which is what makes `area!` below hold. Callers have to
    // drop nulls beforehand: `includes(undefined)` doesn't see them, but `??` does.
    const area = [x, y, w, h].includes(undefined) ? this.contentArea : undefined;
    return {
      xEmu: coordToEmu(x ?? area!.x, this.widthEmu),
      yEmu: coordToEmu(y ?? area!.y, this.heightEmu),
      wEmu: coordToEmu(w ?? area!.w, this.widthEmu),
      hEmu: coordToEmu(h ?? area!.h, this.heightEmu),
      ...(rotate !== undefined && { rotate }),
      ...(flipH && { flipH }),
      ...(flipV && { flipV }),
    };
  }

  #corner(radius: Coordinate | undefined, { wEmu, hEmu }: TransformSpec): { cornerRadiusEmu?: number } {
    // A percentage is of the shorter side: 10 % on a shape of 4 × 2 inches is 0.2 inches.
    return radius === undefined ? {} : { cornerRadiusEmu: coordToEmu(radius, Math.min(wEmu, hEmu)) };
  }

  #paragraphs(text: TextContent, options: object): Paragraph[] {
    // The presentation's language comes first, so a `lang` among the options replaces it.
    const style = { lang: this.pres.lang, ...textStyleOf(options as TextOptions) };
    return resolveParagraphs(text ?? '', style, link => this.#link(link));
  }

  #link(link: Parameters<GenPresentation['linkFrom']>[1]): HyperlinkSpec {
    // Relationships belong to a single part of the package, so links and pictures are registered
    // for this slide's path, and their ids mean nothing on another slide.
    return this.pres.linkFrom(this.partPath, link);
  }

  #embed(image: Picture): string {
    return addMediaPart(this.builder.parts, this.partPath, image, { shareIdentical: true });
  }

  #freeId = (): number => this.pres.freeShapeId(this.partPath);

  /**
   * The id is taken right before its shape is emitted and appended, so none is held while another
   * shape is added. Links and pictures made in `emit` are registered before the shape that refers
   * to them, and if `emit` throws, no shape is appended.
   */
  #append(emit: (id: number) => string): this {
    this.pres.appendShape(this.partPath, emit(this.#freeId()));
    return this;
  }
}

/** As the layout names it. */
const slotOf = ({ typeAttr, idxAttr }: LayoutPlaceholder): SlotSpec => ({
  ...(typeAttr !== undefined && { type: typeAttr }),
  ...(idxAttr !== undefined && { idx: idxAttr }),
});
