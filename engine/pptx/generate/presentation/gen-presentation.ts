// A new presentation on a template while a script builds it, slide by slide.
import { attribute } from '#core/lossless/attributes.ts';
import type { SlideLink } from '#drawing/model/links.ts';
import { addSlide } from '#pptx/building/add-slide.ts';
import type { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { getSlideSize } from '#pptx/building/slide-size/resize-slides.ts';
import type { PptxEditOperation } from '#pptx/edit/batch/operation.ts';
import { withSlideIndexes } from '#pptx/edit/batch/operation-kinds.ts';
import { type BatchOptions, runBatch } from '#pptx/edit/batch/run-batch.ts';
import { linkElement } from '#pptx/edit/links/write-link.ts';
import { deckLanguage } from '#pptx/edit/presentation/language.ts';
import { makeInsertedShapeIdAllocator } from '#pptx/edit/shapes/insert/free-ids.ts';
import { withBackground } from '#pptx/edit/slides/background.ts';
import { type PlaceholderTexts, withLayoutPlaceholders } from '#pptx/edit/slides/new-slide.ts';
import type { MeasureText } from '#pptx/generate/html-slide/layout/inline.ts';
import type { Bounds } from '#pptx/generate/layout-fit/bounds.ts';
import {
  type AnalyzedLayout,
  analyzeLayouts,
  type LayoutPlaceholder,
  type LayoutRole,
  layoutForRole,
  matchPlaceholderKey,
} from '#pptx/generate/layouts/analyze-layouts.ts';
import { makeLayoutFor } from '#pptx/generate/layouts/make-layout.ts';
import type { TransformSpec } from '#pptx/generate/markup/lengths.ts';
import type { HyperlinkSpec } from '#pptx/generate/markup/runs.ts';
import { GenSlide } from '#pptx/generate/slide/gen-slide.ts';
import { checkedOptions } from '#pptx/generate/slide/options.ts';
import type { ImageSource, ReadFile } from '#pptx/generate/slide/picture-source.ts';
import type { TextContent } from '#pptx/generate/slide/text-input.ts';
import { appendNativeShapeFragments } from '#pptx/stored/shape-index/append-shapes.ts';
import { carryContent } from './carry-slide.ts';
import { htmlSlideEdits } from './html-slides.ts';
import { contentAreaOfSlide, placeOfPlaceholder } from './slide-places.ts';

export type LayoutTarget = AnalyzedLayout | { readonly index: number } | LayoutRole | (string & {});

type SlotContent = TextContent | ImageSource | null;

export interface LayoutSlideContent {
  readonly title?: SlotContent;
  readonly subtitle?: SlotContent;
  readonly body?: SlotContent;
  /** One for each placeholder for content. */
  readonly bodies?: readonly (SlotContent | undefined)[];
  /** By the keys of `matchPlaceholderKey`. */
  readonly placeholders?: Readonly<Record<string, SlotContent>>;
  /** What the speaker reads. */
  readonly notes?: string;
}

const contentKeys = ['title', 'subtitle', 'body', 'bodies', 'placeholders', 'notes'];

export interface HtmlSlideOptions extends LayoutSlideContent {
  readonly layout?: LayoutTarget;
}

export interface PresentationOptions {
  readonly readFile: ReadFile;
  readonly lang?: string;
  /** Whoever has fonts at hand; slides that are written as HTML come out as they were meant then. */
  readonly measure?: MeasureText | undefined;
}

export interface AddSlideOptions {
  readonly layoutIndex?: number;
  readonly layout?: string;
  readonly placeholders?: PlaceholderTexts;
  /** Without it the slide gets the layout's placeholders, empty or with the given texts. */
  readonly blank?: boolean;
}

const widescreen = { widthEmu: 12_192_000, heightEmu: 6_858_000 };

const layoutRoles = new Set<string>(
  'cover section titleContent titleOnly twoContent closing blank'.split(' '),
);

export class GenPresentation {
  readonly builder: PptxBuilder;
  readonly widthEmu: number;
  readonly heightEmu: number;
  #layouts: readonly AnalyzedLayout[];
  readonly lang: string;
  readonly readFile: ReadFile;
  readonly #measure: MeasureText | undefined;
  /** What went otherwise than the script meant, and nobody sees from its words. */
  readonly notes: string[] = [];

  /** `lang` is the language of new text; that of the deck where there is none. */
  constructor(builder: PptxBuilder, { readFile, lang, measure }: PresentationOptions) {
    this.builder = builder;
    const { widthEmu, heightEmu } = getSlideSize(builder) ?? widescreen;
    this.widthEmu = widthEmu;
    this.heightEmu = heightEmu;
    this.#layouts = analyzeLayouts(builder);
    this.lang = lang ?? deckLanguage(builder);
    this.readFile = readFile;
    this.#measure = measure;
  }

  get layouts(): readonly AnalyzedLayout[] {
    return this.#layouts;
  }

  /** The slides so far, also those that were there before. */
  get slides(): readonly GenSlide[] {
    return this.builder.getSlidePartPaths().map(path => new GenSlide(this, path));
  }

  /** A layout name that there isn't leaves the choice to `layoutIndex`. */
  addSlide({ layoutIndex = 0, layout, placeholders, blank = true }: AddSlideOptions = {}): GenSlide {
    if (this.layouts.length === 0) throw new Error('No layouts found in presentation');
    const chosen = this.layouts.find(({ name }) => name === layout) ?? this.layouts[layoutIndex];
    if (!chosen) throw new Error(`Layout index ${layoutIndex} out of range (0-${this.layouts.length - 1})`);
    const path = addSlide(this.builder, chosen.partPath);
    if (!blank) {
      const text = this.#text(path);
      const layoutXml = this.#text(chosen.partPath);
      this.builder.setPartXml(path, withLayoutPlaceholders(text, layoutXml, this.lang, placeholders));
    }
    return new GenSlide(this, path);
  }

  /** A layout by its role, its name or its index. */
  resolveLayout(target: LayoutTarget): AnalyzedLayout {
    if (typeof target === 'object') {
      if ('placeholders' in target) return target;
      const found = this.layouts[target.index];
      if (!found) throw new Error(`No layout at index ${target.index}`);
      return found;
    }
    const byRole = layoutRoles.has(target) ? this.findLayout(target as LayoutRole) : undefined;
    const found =
      byRole ??
      this.layouts.find(({ name }) => name === target) ??
      this.layouts.find(({ name }) => name.toLowerCase() === target.toLowerCase());
    if (found) return found;
    const known = this.layouts.map(({ name, role }) => `${name} [${role}]`).join(', ');
    throw new Error(`No layout matching "${target}". Available: ${known}`);
  }

  findLayout(role: LayoutRole): AnalyzedLayout | undefined {
    return layoutForRole(this.layouts, role);
  }

  /** For a role that no layout of the template has: one on its master. */
  #madeLayout(target: LayoutTarget): AnalyzedLayout | undefined {
    if (typeof target === 'object' || !layoutRoles.has(target) || this.findLayout(target as LayoutRole))
      return undefined;
    if (this.layouts.some(({ name }) => name.toLowerCase() === target.toLowerCase())) return undefined;
    const path = makeLayoutFor(this.builder, target as LayoutRole, this.lang);
    this.#layouts = analyzeLayouts(this.builder);
    return this.layouts.find(({ partPath }) => partPath === path);
  }

  /** A slide whose content stands in the placeholders of its layout, and takes their look. */
  addLayoutSlide(target: LayoutTarget, content: LayoutSlideContent = {}): GenSlide {
    checkedOptions('addLayoutSlide', content, contentKeys);
    const layout = this.#madeLayout(target) ?? this.resolveLayout(target);
    const slide = this.addSlide({ layoutIndex: layout.index });
    const fill = (
      placeholder: LayoutPlaceholder | undefined,
      value: SlotContent | undefined,
      key: string,
    ) => {
      if (value === undefined || value === null) return;
      if (placeholder) slide.fillPlaceholder(placeholder, value);
      else this.note(slide, `layout “${layout.name}” has no place for “${key}”, which was left out`);
    };
    fill(layout.titlePlaceholder, content.title, 'title');
    fill(layout.subtitlePlaceholder, content.subtitle, 'subtitle');
    const bodies = content.bodies ?? [content.body];
    for (const [index, body] of bodies.entries())
      fill(layout.bodyPlaceholders[index], body, `body ${index + 1}`);
    for (const [key, value] of Object.entries(content.placeholders ?? {}))
      fill(matchPlaceholderKey(layout, key), value, key);
    if (content.notes) this.edit([{ type: 'slide.notes', slideIndex: slide.index, text: content.notes }]);
    return slide;
  }

  /**
   * A slide that is written as HTML. With a layout its content goes into the area that the layout has for it, beside
   * what its placeholders are filled with.
   */
  addHtmlSlide(html: string, { layout, ...content }: HtmlSlideOptions = {}): GenSlide {
    const slide = this.addLayoutSlide(layout ?? this.#blankLayout, content);
    const { operations, warnings } = htmlSlideEdits({
      html,
      slideIndex: slide.index,
      firstId: this.freeShapeId(slide.partPath),
      widthEmu: this.widthEmu,
      heightEmu: this.heightEmu,
      area: layout && this.contentAreaOf(slide.partPath),
      measure: this.#measure,
      readFile: this.readFile,
    });
    this.edit(operations);
    for (const warning of warnings) this.note(slide, warning.replace(/\.$/, ''));
    return slide;
  }

  /** Brings a slide, counted from 1, onto another layout, with all that lies on it. */
  changeLayout(slideNumber: number, target: LayoutTarget): GenSlide {
    const slide = this.slides[slideNumber - 1];
    if (!slide) throw new Error(`There is no slide ${slideNumber}.`);
    const layoutPath = this.resolveLayout(target).partPath;
    this.edit([{ type: 'deck.changeLayout', slideIndex: slide.index, layoutPath }]);
    const area = this.contentAreaOf(slide.partPath);
    this.builder.setPartXml(slide.partPath, carryContent(this.#text(slide.partPath), area));
    return slide;
  }

  get #blankLayout(): LayoutTarget {
    return this.findLayout('blank') ?? this.findLayout('titleOnly') ?? { index: 0 };
  }

  /** Runs edits of presentations, which count in points unless they say otherwise. */
  edit(operations: readonly PptxEditOperation[]): this {
    return this.#run(withSlideIndexes(operations), { isStrict: true });
  }

  /** The same for texts and shapes as they were read, with whatever their file has. */
  changeRead(operations: readonly PptxEditOperation[]): this {
    return this.#run(operations, {});
  }

  #run(operations: readonly PptxEditOperation[], options: BatchOptions): this {
    runBatch(this.builder, operations, options);
    return this;
  }

  note(slide: GenSlide, text: string): void {
    this.notes.push(`Slide ${slide.index + 1}: ${text}.`);
  }

  /** The relationship by which a part links to a slide, counted from 1. */
  registerSlideHyperlink(slidePath: string, slideNumber: number): string {
    return this.linkFrom(slidePath, { kind: 'slide', slideIndex: slideNumber - 1 }).rid!;
  }

  linkFrom(slidePath: string, link: SlideLink): HyperlinkSpec {
    const slides = this.builder.getSlidePartPaths();
    if (link.kind === 'slide' && slides[link.slideIndex] === undefined)
      throw new Error(`Hyperlink target slide ${link.slideIndex + 1} not found`);
    const element = linkElement(this.builder.parts, slidePath, () => slides, 'a:hlinkClick', link);
    const [action, tooltip] = [attribute(element, 'action'), attribute(element, 'tooltip')];
    return { rid: attribute(element, 'id') ?? '', ...(action && { action }), ...(tooltip && { tooltip }) };
  }

  applyBackground(slidePath: string, backgroundXml: string): void {
    this.builder.setPartXml(slidePath, withBackground(this.#text(slidePath), backgroundXml).next);
  }

  freeShapeId(slidePath: string): number {
    return Number(makeInsertedShapeIdAllocator(this.#text(slidePath))());
  }

  appendShape(slidePath: string, shape: string): void {
    this.builder.setPartXml(slidePath, appendNativeShapeFragments(this.#text(slidePath), [shape]));
  }

  /** Where a slot of a slide's layout lies, also when only the master says so. */
  placeOf(slidePath: string, placeholder: LayoutPlaceholder): TransformSpec {
    return placeOfPlaceholder(this.builder, slidePath, placeholder) ?? this.#wholeSlide;
  }

  /** In points. */
  contentAreaOf(slidePath: string): Bounds {
    return contentAreaOfSlide(this.builder, slidePath, this);
  }

  get #wholeSlide(): TransformSpec {
    return { xEmu: 0, yEmu: 0, wEmu: this.widthEmu, hEmu: this.heightEmu };
  }

  #text(path: string): string {
    const text = this.builder.getPartXml(path);
    if (text === undefined) throw new Error(`Slide not found at ${path}`);
    return text;
  }
}
