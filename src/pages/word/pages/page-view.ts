// The pages of a document in the window: laid out as far as they are looked at, the rest when nothing else is to do.
import type { StoryName } from '#docx/edit/document/story-name.ts';
import { formattingMarks } from '#docx/layout/paint/formatting-marks.ts';
import { tableGuides } from '#docx/layout/paint/table-guides.ts';
import {
  type CaretBox,
  caretBox,
  type TextPosition,
  type Underline,
} from '#docx/layout/places/text-places.ts';
import { readyHyphenation } from '#docx/layout/text/hyphenation.ts';
import { WordPages } from '#docx/layout/word-pages.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { SourceRef } from '#docx/model/source-ref.ts';
import { withSelectedFieldShading } from '#docx/views/field-shading.ts';
import type { ViewOptions } from '#docx/views/prepared-document.ts';
import { pageMeasurer } from '#pages/shared/fonts/page-fonts.ts';
import { paintWave } from '#pages/shared/spelling/paint-wave.ts';
import { CanvasSurface, type Point } from '#pages/shared/surface/canvas-surface.ts';
import type { SceneImages } from '#painting/painter/image-sources.ts';
import { paintScene } from '#painting/painter/paint-scene.ts';
import type { Box, Scene } from '#types/scene.ts';
import { pixelsPerPoint } from '#types/units.ts';
import { marginParts, paintMarginEdges } from './margin-edges.ts';
import { pageLayers } from './page-layers.ts';
import { PagePictures } from './page-pictures.ts';
import { type PagePoint, PageStack } from './page-stack.ts';

export interface PageViewEvents {
  /** Boxes to be shaded on a page, in points: the selection, and what a search found. */
  marks(page: number): readonly PageMark[];
  /** Wavy lines below words, in points. */
  waves(page: number): readonly PageWave[];
  /** The paragraph with the caret: cells around it show where they end. */
  written(): SourceRef | undefined;
  /** Whether blanks, tabs and paragraph ends show. */
  marksText(): boolean;
  /** The field that is grey, or all of them. */
  shadedField(): string | undefined;
  /** What is being edited: other parts are pale, and bent text is straight there. */
  editedStory(): StoryName;
  /** Pixels that stay free beside the pages at 100 %. */
  roomBeside(): number;
  zoomAsked(zoom: number, around: Point): void;
  /** More pages are laid out, or other ones: their number or the caret's place may have changed. */
  laidOut(): void;
  /** Another page is in view. */
  turned(): void;
}

export interface PageMark extends Box {
  readonly color: string;
}

export interface PageWave extends Underline {
  readonly color: string;
}

/** Text that stays where it is in the window while pages before it are laid out anew. */
interface HeldPlace {
  readonly position: TextPosition;
  readonly page: number;
  /** Where it is looked for first: a header is on many pages. */
  readonly near: number;
  /** Where it stands among the pages, and how far the window was scrolled then. */
  readonly top: number;
  readonly scrolled: number;
}

const sliceMs = 8;
/** So often the window follows while pages are laid out behind those in view: each time it paints anew. */
const shownEveryMs = 100;

export class PageView {
  readonly surface: CanvasSurface;
  readonly #events: PageViewEvents;
  readonly #pictures = new PagePictures(() => this.surface.repaint());
  #pages: WordPages;
  #stack: PageStack;
  #width = 0;
  #seen = 0;
  #isClosed = false;
  /** Rises when the next piece of the layout replaces one that still waits. */
  #job = 0;
  /** When the window last followed the layout of later pages. */
  #shownAt = 0;
  #held: HeldPlace | undefined;

  constructor(model: WordDocumentModel, view: ViewOptions, events: PageViewEvents) {
    this.#events = events;
    this.#pages = new WordPages(model, pageMeasurer(), view);
    this.#pages.layOut(() => true);
    this.#stack = this.#stacked();
    this.surface = new CanvasSurface({
      size: () => this.#stack,
      paint: (context, visible, pixels) => this.#paint(context, visible, pixels),
      zoomAsked: events.zoomAsked,
      moved: ({ width }) => {
        this.#widthChanged(width);
        this.#turned();
      },
    });
    this.#goOn();
    void this.#readyHyphenation();
  }

  get pages(): WordPages {
    return this.#pages;
  }

  /** Shows an edited document: what is in view at once, the pages behind it when idle. */
  update(model: WordDocumentModel, view?: ViewOptions): void {
    const wasHyphenated = this.#pages.document.autoHyphenation === true;
    this.#pages.update(model, view);
    this.restack();
    this.#goOn();
    if (model.autoHyphenation && !wasHyphenated) void this.#readyHyphenation();
  }

  /** The patterns by which words are divided are loaded when a document first asks for them. */
  async #readyHyphenation(): Promise<void> {
    const isOld = await readyHyphenation(this.#pages.document);
    if (!isOld || this.#isClosed) return;
    this.update(this.#pages.document);
    this.#events.laidOut();
  }

  /** Lays out everything anew, since texts have other widths now. */
  remeasure(model: WordDocumentModel, view: ViewOptions): void {
    this.#pages = new WordPages(model, pageMeasurer(), view);
    this.#pages.layOut(() => true);
    this.restack();
    this.#goOn();
  }

  /** Lays out until a condition holds or all pages are done. */
  layOutUntil(enough: () => boolean): void {
    if (this.#pages.isComplete || enough()) return;
    this.#pages.layOut(enough);
    this.restack();
  }

  pagePoint(point: Point): PagePoint {
    return this.#stack.pagePoint(point, this.#room);
  }

  /** Whether the place is on a page that is laid out. */
  shows(position: TextPosition, near?: number): boolean {
    return caretBox(this.#pages, position, near) !== undefined;
  }

  /** The caret's box in the window; nothing while its page isn't laid out. */
  caret(position: TextPosition, near?: number): CaretBox | undefined {
    const box = caretBox(this.#pages, position, near);
    return box && { ...box, ...this.#stack.placed(box.page, box, this.#room) };
  }

  /** How large a page is in the window at 100 %. */
  paperSize(page: number): Pick<Box, 'width' | 'height'> {
    return this.#stack.box(Math.min(page, this.#pages.count - 1));
  }

  placed(page: number, box: Box): Box {
    return this.#stack.placed(page, box, this.#room);
  }

  isInSight(position: TextPosition, near?: number): boolean {
    const box = this.caret(position, near);
    const { y, height } = this.surface.visible();
    return box !== undefined && box.y + box.height > y && box.y < y + height;
  }

  /** What was out of sight comes with some text around it; at the view's edge, lines come one by one. */
  reveal(box: Box): void {
    const { y, height } = this.surface.visible();
    const isFar = box.y < y - 2 * box.height || box.y > y + height + 2 * box.height;
    const around = isFar ? height / 4 : 0;
    this.surface.reveal({ ...box, y: box.y - around, height: box.height + 2 * around });
  }

  /** Until all pages are done, or somebody scrolls, the window follows this place to whatever page it goes. */
  hold(position: TextPosition, near: number): void {
    const box = this.#pages.isComplete ? undefined : this.caret(position, near);
    const scrolled = this.surface.visible().y;
    this.#held = box && { position, page: box.page, near, top: box.y, scrolled };
  }

  /** The work is done where the person looks: the window doesn't follow the caret meanwhile. */
  keepingSight(work: () => void): void {
    const { surface } = this;
    const { x, y } = surface.visible();
    work();
    const now = surface.visible();
    surface.scrollBy((x - now.x) * surface.zoom, (y - now.y) * surface.zoom);
  }

  /** Brings a page's upper edge to the view's. */
  showTop(page: number): void {
    const { surface } = this;
    surface.scrollBy(0, (this.#stack.box(page).y - 8 - surface.visible().y) * surface.zoom);
  }

  pagesInSight(): readonly number[] {
    const { y, height } = this.surface.visible();
    const [from, to] = [this.#stack.pageAt(y), this.#stack.pageAt(y + height)];
    return Array.from({ length: to - from + 1 }, (_, at) => from + at);
  }

  /** The page that fills most of the view's upper half. */
  get pageInView(): number {
    const { y, height } = this.surface.visible();
    return this.#stack.pageAt(y + height / 3);
  }

  /** Nobody looks at the pages now: their pictures are decoded again when somebody does. */
  rest(): void {
    this.#pictures.clear();
  }

  close(): void {
    this.#isClosed = true;
    this.#job++;
    this.#pictures.close();
    this.surface.remove();
  }

  /** Pages stand in the middle of a window that is wider than they are. */
  get #room(): number {
    return Math.max(this.#stack.width, this.surface?.visible().width ?? 0);
  }

  #stacked(): PageStack {
    const sizes = Array.from({ length: this.#pages.count }, (_, page) => this.#pages.size(page));
    return new PageStack(sizes, this.#events.roomBeside());
  }

  /** What stands beside the pages needs more room, or less. */
  restack(): void {
    this.#stack = this.#stacked();
    this.surface.contentChanged();
  }

  /** Pages stand in the middle, so all marks move with the window's edge. */
  #widthChanged(width: number): void {
    if (width === this.#width) return;
    this.#width = width;
    this.#events.laidOut();
  }

  #turned(): void {
    const page = this.seenPage();
    if (page === this.#seen) return;
    this.#seen = page;
    this.#events.turned();
  }

  /** The page in the middle of the view; the one that is asked for, where any of it is in view. */
  seenPage(wanted?: number): number {
    const { x, y, width, height } = this.surface.visible();
    const at = (share: number) => this.pagePoint({ x: x + width / 2, y: y + height * share }).page;
    return wanted !== undefined && wanted >= at(0) && wanted <= at(1) ? wanted : at(0.5);
  }

  /** Behind all that a person waits for, such as the next frame. */
  #goOn(): void {
    const job = ++this.#job;
    if (this.#pages.isComplete || this.#isClosed) return;
    const goOn = () => {
      if (job === this.#job) this.#layOutMore();
    };
    void scheduler.postTask(goOn, { priority: 'background' });
  }

  #layOutMore(): void {
    const begun = performance.now();
    const { y, height } = this.surface.visible();
    const isInSight = this.#stack.height < y + height;
    this.#pages.layOut(() => performance.now() > begun + sliceMs);
    const hasFollowed = this.#followHeld();
    if (isInSight || hasFollowed || this.#pages.isComplete || begun >= this.#shownAt + shownEveryMs) {
      this.#shownAt = begun;
      this.restack();
      this.#events.laidOut();
    } else this.#stack = this.#stacked();
    this.#goOn();
  }

  /** Answers whether the window went elsewhere. */
  #followHeld(): boolean {
    const held = this.#held;
    if (!held) return false;
    const { surface } = this;
    this.#held = undefined;
    if (Math.abs(surface.visible().y - held.scrolled) > 1) return false;
    const isThere = () => this.shows(held.position, held.near);
    // The page that showed it is another one now, and its own is still to come.
    if (!isThere()) this.#pages.layOut(isThere);
    this.#stack = this.#stacked();
    const box = this.caret(held.position, held.near);
    if (!box) return false;
    const by = box.y - held.top;
    if (Math.abs(by) > 1) {
      surface.contentChanged();
      surface.scrollBy(0, by * surface.zoom);
    }
    this.hold(held.position, held.near + box.page - held.page);
    return Math.abs(by) > 1;
  }

  #paint(context: CanvasRenderingContext2D, visible: Box, pixels: number): void {
    for (const page of this.pagesInSight()) this.#paintPage(context, page, visible, pixels);
  }

  #paintPage(context: CanvasRenderingContext2D, page: number, visible: Box, pixels: number): void {
    const paper = this.#stack.box(page, this.#room);
    const { pageColor } = this.#pages.document;
    const color = pageColor ?? '#fff';
    context.save();
    context.fillStyle = color;
    context.shadowColor = 'rgb(0 0 0 / 22%)';
    context.shadowBlur = 5 * Math.min(pixels, 2);
    context.shadowOffsetY = pixels;
    context.fillRect(paper.x, paper.y, paper.width, paper.height);
    context.restore();
    context.save();
    context.beginPath();
    context.rect(paper.x, paper.y, paper.width, paper.height);
    context.clip();
    context.translate(paper.x, paper.y);
    const seen: Box = {
      x: (visible.x - paper.x) / pixelsPerPoint,
      y: (visible.y - paper.y) / pixelsPerPoint,
      width: visible.width / pixelsPerPoint,
      height: visible.height / pixelsPerPoint,
    };
    const edited = this.#events.editedStory();
    const [scene] = withSelectedFieldShading(
      [this.#pages.shownScene(page, edited.address)],
      this.#events.shadedField(),
    ) as [Scene];
    const images: SceneImages = this.#pictures.of(scene);
    const index = this.#pages.sectionIndex(page);
    const section = this.#pages.document.sections?.[index] ?? this.#pages.page(page).section;
    const { pale, plain } = pageLayers(scene.primitives, section, edited.part, pageColor !== undefined);
    if (pale.length > 0) {
      paintScene(context, { primitives: pale }, pixelsPerPoint, images, seen);
      context.globalAlpha = 0.5;
      context.fillStyle = color;
      context.fillRect(0, 0, paper.width, paper.height);
      context.globalAlpha = 1;
    }
    paintScene(context, { primitives: plain }, pixelsPerPoint, images, seen);
    if (marginParts(section).has(edited.part))
      paintMarginEdges(context, this.#pages.document, this.#pages.page(page), index);
    this.#paintGuides(context, page);
    if (this.#events.marksText()) {
      const primitives = formattingMarks(this.#pages.page(page), this.#pages.measure);
      paintScene(context, { primitives }, pixelsPerPoint, images, seen);
    }
    context.scale(pixelsPerPoint, pixelsPerPoint);
    context.globalCompositeOperation = 'multiply';
    for (const { x, y, width, height, color } of this.#events.marks(page)) {
      context.fillStyle = color;
      context.fillRect(x, y, width, height);
    }
    // Lines that mix with what is below them take ten times as long: a page in a foreign language is full of them.
    context.globalCompositeOperation = 'source-over';
    for (const { x, y, length, angle, color } of this.#events.waves(page)) {
      context.save();
      context.translate(x, y);
      context.rotate(angle);
      paintWave(context, { x: 0, y: 0, width: length }, color);
      context.restore();
    }
    context.restore();
  }

  /** What is never printed, dashed. */
  #paintGuides(context: CanvasRenderingContext2D, page: number): void {
    const written = this.#events.written();
    if (!written) return;
    context.save();
    context.strokeStyle = '#8fa3bd';
    context.setLineDash([3, 3]);
    context.beginPath();
    for (const { x1, y1, x2, y2 } of tableGuides(this.#pages.page(page), written)) {
      const [left, top, right, bottom] = [x1, y1, x2, y2].map(
        points => Math.round(points * pixelsPerPoint) + 0.5,
      ) as [number, number, number, number];
      context.moveTo(left, top);
      context.lineTo(right, bottom);
    }
    context.stroke();
    context.restore();
  }
}
