// The new presentation: its masters with their layouts, its slides and notes pages.

import { serialize } from '#core/lossless/node.ts';
import { changedPackage } from '#core/package/changed-package.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { fillElement } from '#drawing/write/fill.ts';
import { fillOf } from '#legacy/art/look.ts';
import { Media } from '#legacy/art/media.ts';
import type { ArtShape } from '#legacy/art/shape.ts';
import type { ColorScheme, PptMaster, PptPresentation, PptSlide } from '#legacy/presentation/read/deck.ts';
import { child, RT } from '#legacy/presentation/read/records.ts';
import type { PptShape } from '#legacy/presentation/read/shapes.ts';
import { EmbeddedFiles } from '#legacy/shared/embedded-files.ts';
import type { LeftOut } from '#legacy/shared/left-out.ts';
import { attributes, attributeText } from '#legacy/shared/markup.ts';
import type { OldFile } from '#legacy/shared/old-file.ts';
import { carryProperties } from '#legacy/shared/property-sets.ts';
import type { Streams } from '#legacy/shared/streams.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import { writePackage } from '#pptx/stored/package/write-package.ts';
import { animationOperations } from './animations.ts';
import { commentOperations } from './comments.ts';
import { footerShapes, withFooterTexts } from './footers.ts';
import {
  kindsOfLayout,
  layoutFootersXml,
  layoutIndex,
  layoutOfSlide,
  layoutPlaceholderXml,
  layoutsOf,
} from './layouts.ts';
import { type DeckWriting, PagePart, slideName } from './page-part.ts';
import { shapesXml } from './shape-markup.ts';
import { levelsXml } from './text-markup.ts';
import { TextStyles, textKind } from './text-styles.ts';
import { themeXml } from './theme.ts';
import { transitionXml } from './transitions.ts';

/**
 * Every link out of the presentation is made under this name, before its new markup is stored
 * under the same name at the end.
 */
const presentationPart = 'ppt/presentation.xml';
const ooxml = 'application/vnd.openxmlformats-officedocument.';
const slideType = (name: string) => `${ooxml}presentationml.${name}+xml`;
const namespaces =
  'xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main" xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships" xmlns:p="http://schemas.openxmlformats.org/presentationml/2006/main"';
const xmlHead = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n';
/**
 * Background roles come from lt1 and lt2, text roles from dk1 and dk2, and the accents map to
 * themselves. Masters and notes masters carry this map; slides, layouts and notes pages defer to
 * it through followsMaster.
 */
const colorMap =
  '<p:clrMap bg1="lt1" tx1="dk1" bg2="lt2" tx2="dk2" accent1="accent1" accent2="accent2" accent3="accent3" accent4="accent4" accent5="accent5" accent6="accent6" hlink="hlink" folHlink="folHlink"/>';
const followsMaster = '<p:clrMapOvr><a:masterClrMapping/></p:clrMapOvr>';
/**
 * 2^31, where the format begins the numbers of masters and layouts. Both kinds draw from this one
 * range and may not share a number.
 */
const firstMasterId = 2_147_483_648;
/**
 * The lowest number that the format allows for a slide, so the third slide gets 258.
 */
const firstSlideId = 256;

/** A master with the colors of its slides: slides with colors of their own get one of theirs. */
interface Design {
  readonly master: PptMaster;
  /**
   * The master whose masterId names this one. When there is one, the title layout is drawn from
   * its shapes and background.
   */
  readonly titles: PptMaster | undefined;
  readonly scheme: ColorScheme | undefined;
  /**
   * Position in the writer's list of designs, from zero. Part names and ids of the master and its
   * layouts are worked out from it, so a design must keep its place once it is listed.
   */
  readonly number: number;
}

/**
 * Stages the new parts over the blank package, turns the result into bytes, and only then has the
 * editor add comments and animations to that finished file. The list of animations fills while
 * write runs, so it must be read afterwards. Macros and clips are not carried over here, only
 * counted.
 */
export function pptxFromPpt(
  deck: PptPresentation,
  streams: Streams,
  blank: Uint8Array,
  leftOut: LeftOut,
  converted: OldFile['converted'],
): Uint8Array {
  if (deck.hasMacros) leftOut.add('macros');
  leftOut.add('clips', deck.clips);
  const source = new OfficePackage(blank);
  const parts = new StagedParts(source);
  const files = new EmbeddedFiles(parts, 'ppt', converted);
  const writer = new DeckWriter(deck, parts, files, leftOut);
  writer.write();
  carryProperties(streams, parts);
  // The slice copies the bytes, so the result doesn't share the buffer that the view looks into.
  const made = changedPackage(source, parts).toBytesView().slice();
  return edited(made, [...commentOperations(deck.slides), ...writer.animations]);
}

/** Comments and animations stand in several places, which the editor knows; one that it refuses is left out. */
function edited(pptx: Uint8Array, operations: readonly DeckOperation[]): Uint8Array {
  // With nothing to add, the bytes go back untouched, which spares opening and writing the package
  // a second time.
  if (operations.length === 0) return pptx;
  const parts = new LazyPartMap(pptx);
  runBatch(new PptxBuilder(parts), operations, { partial: true });
  return writePackage(parts);
}

class DeckWriter {
  readonly #deck: PptPresentation;
  readonly #parts: StagedParts;
  readonly #shared: DeckWriting;
  readonly #designs: Design[] = [];
  readonly animations: DeckOperation[] = [];

  constructor(deck: PptPresentation, parts: StagedParts, files: EmbeddedFiles, leftOut: LeftOut) {
    this.#deck = deck;
    this.#parts = parts;
    const media = new Media(parts, 'ppt');
    let fields = 0;
    // One object serves each page of the deck, so picture names, embedded files and field numbers
    // are kept in common.
    this.#shared = {
      deck,
      media: picture => media.nameOf(picture),
      embedded: object => files.of(object),
      // The count runs through the whole deck: the first id ends in 000000000001 and the tenth in
      // 00000000000A. Twelve hexadecimal digits fill the last group of a GUID.
      fieldId: () => `{B6F15528-21DE-4FAA-801E-${(++fields).toString(16).toUpperCase().padStart(12, '0')}}`,
      leftOut,
    };
  }

  /**
   * The order matters: designs are gathered first, because their number and place decide the names
   * of masters and layouts; then come masters, notes master and slides, each giving its entry or
   * name; the presentation comes last, since its markup is built from those.
   */
  write(): void {
    const parts = this.#parts;
    const gone = new Set(['slideMaster', 'slide', 'theme']);
    // The last segment of a relationship type tells the kind, so a type ending in /slideMaster
    // counts as slideMaster. These links of the blank go before new ones are made, or the
    // presentation would lead to old and new masters alike.
    const old = parts.relationships(presentationPart).filter(({ type }) => gone.has(type.split('/').at(-1)!));
    parts.unlink(presentationPart, new Set(old.map(({ id }) => id)));
    const { masters, slides } = this.#deck;
    // Main masters are listed first with their own colors, so one that no slide uses is still
    // written. Title masters, which have a masterId, don't become designs here; they are found
    // again as the titles of their main master.
    for (const master of masters) if (master.masterId === undefined) this.#design(master, master.scheme);
    // This has to run for all slides before any master is written, as it may add designs. With one
    // master and a slide that has other colors, two designs result: slideMaster1 and slideMaster2.
    const designs = slides.map(slide => this.#designOf(slide));
    const masterIds = this.#designs.map(design => this.#writeMaster(design));
    const notesMaster = this.#deck.notesMaster && this.#writeNotesMaster(this.#deck.notesMaster);
    const slideIds = slides.map((slide, index) =>
      this.#writeSlide(slide, designs[index]!, index, notesMaster),
    );
    this.#writePresentation(masterIds, notesMaster, slideIds);
  }

  /**
   * Gives the design already listed for this master and these colors, or lists a new one. Masters
   * are compared by identity and schemes by their joined values, so equal colors in separate
   * arrays share a design, and two undefined schemes count as equal.
   */
  #design(master: PptMaster, scheme: ColorScheme | undefined): Design {
    const known = this.#designs.find(
      each => each.master === master && each.scheme?.join() === scheme?.join(),
    );
    if (known) return known;
    const titles = this.#deck.masters.find(({ masterId }) => masterId === master.id);
    const made = { master, titles, scheme, number: this.#designs.length };
    this.#designs.push(made);
    return made;
  }

  #designOf({ masterId, followsMasterScheme, scheme }: PptSlide): Design {
    const { masters } = this.#deck;
    const named = masters.find(({ id }) => id === masterId);
    // A slide may name a title master, and then the main master behind it is taken: if the slide
    // names 7 and master 7 has masterId 3, the result is 3. A slide that names an unknown master
    // falls back to the first one.
    const master = masters.find(({ id }) => id === named?.masterId) ?? named ?? masters[0];
    // A deck without masters still needs one to hang its layouts on, so an empty one stands in.
    if (!master) return this.#design({ id: 0, shapes: [], records: [], styles: new Map() }, scheme);
    // Own colors count only if the slide doesn't follow its master; where it states none, the
    // master's are used after all.
    return this.#design(master, followsMasterScheme ? master.scheme : (scheme ?? master.scheme));
  }

  /** Stores a part with what it leads to, and gives its name. */
  #add(name: string, type: string, markup: string, page?: PagePart): string {
    // Themes and notes pages all ask for a name ending in 1, so their callers must link to the
    // name given back, not to the one they asked for.
    const added = this.#parts.add(name, new TextEncoder().encode(xmlHead + markup), type);
    page?.relations.store(this.#parts, added);
    return added;
  }

  #theme(scheme: ColorScheme | undefined, styles: TextStyles): string {
    // Takes the font of the first level, so each kind asked for here must have at least one level.
    const font = (kind: number) => styles.of(kind)[0]!.char.font;
    const markup = themeXml(scheme, { title: font(textKind.title), body: font(textKind.body) });
    return this.#add('ppt/theme/theme1.xml', `${ooxml}theme+xml`, markup);
  }

  #stylesOf = (master: PptMaster) => new TextStyles(master.styles, this.#deck.otherStyle);

  /** Gives the entry of the list of masters. */
  #writeMaster(design: Design): string {
    // Writes the layouts first, since the master lists them by relationship, then the theme, and
    // the master itself last. The layouts point back to the master by a name fixed in advance.
    const { master, titles, scheme, number } = design;
    const styles = this.#stylesOf(master);
    const name = `ppt/slideMasters/slideMaster${number + 1}.xml`;
    const page = new PagePart(this.#shared, styles);
    const layouts = layoutsOf(master, this.#deck.size).map((layout, index) => {
      const inner = new PagePart(this.#shared, styles);
      inner.relations.part('slideMaster', name);
      // Only the title layout can come from a title master. The other layouts, and this one where
      // there is no title master, are put together from placeholders and footers.
      const isTitle = index === layoutIndex.title && titles !== undefined;
      const own = isTitle
        ? shapesXml(titles.shapes, inner)
        : layout.placeholders.map(each => layoutPlaceholderXml(each, inner)).join('') +
          layoutFootersXml(master, () => inner.nextId());
      const ground = isTitle ? background(titles.background, inner) : '';
      // A title master brings its own objects, so the main master's are hidden on that layout;
      // otherwise both sets would show.
      const values = attributes({ type: layout.type, preserve: true, showMasterSp: isTitle ? 0 : undefined });
      const markup = `<p:sldLayout ${namespaces}${values}><p:cSld name="${layout.name}">${ground}${tree(own)}</p:cSld>${followsMaster}</p:sldLayout>`;
      return this.#add(layoutName(design, index), slideType('slideLayout'), markup, inner);
    });
    // Each master takes one number and its layouts the next ones. With 3 layouts, master 0 gets
    // 2147483648 and its layouts end at 2147483651, so master 1 starts at 2147483652. This stays
    // free of clashes only while each master has the same number of layouts.
    const firstId = firstMasterId + number * (layouts.length + 1);
    const ids = layouts.map(
      (layout, index) =>
        `<p:sldLayoutId id="${firstId + index + 1}" r:id="${page.relations.part('slideLayout', layout)}"/>`,
    );
    page.relations.part('theme', this.#theme(scheme, styles));
    // Slides and layouts without a background show the master's, so the master gets a plain one
    // when its file states none.
    const ground = background(master.background, page) || usualBackground;
    const textStyles = (
      [
        ['titleStyle', textKind.title],
        ['bodyStyle', textKind.body],
        ['otherStyle', textKind.other],
      ] as const
    ).map(([element, kind]) => `<p:${element}>${page.levels(styles.of(kind))}</p:${element}>`);
    const markup = `<p:sldMaster ${namespaces}><p:cSld>${ground}${tree(shapesXml(master.shapes, page))}</p:cSld>${colorMap}<p:sldLayoutIdLst>${ids.join('')}</p:sldLayoutIdLst><p:txStyles>${textStyles.join('')}</p:txStyles></p:sldMaster>`;
    // Adding the part also stores its relations, so this must follow the markup, whose shapes may
    // still have added some.
    this.#add(name, slideType('slideMaster'), markup, page);
    return `<p:sldMasterId id="${firstId}" r:id="${this.#parts.relate(presentationPart, 'slideMaster', name)}"/>`;
  }

  #writeNotesMaster(master: PptMaster): string {
    const styles = this.#stylesOf(master);
    const page = new PagePart(this.#shared, styles);
    // A notes master without colors of its own borrows those of the first master.
    page.relations.part('theme', this.#theme(master.scheme ?? this.#deck.masters[0]?.scheme, styles));
    const ground = background(master.background, page) || usualBackground;
    const markup = `<p:notesMaster ${namespaces}><p:cSld>${ground}${tree(shapesXml(master.shapes, page))}</p:cSld>${colorMap}<p:notesStyle>${page.levels(styles.of(textKind.notes))}</p:notesStyle></p:notesMaster>`;
    return this.#add('ppt/notesMasters/notesMaster1.xml', slideType('notesMaster'), markup, page);
  }

  /** Gives the entry of the list of slides. */
  #writeSlide(slide: PptSlide, design: Design, index: number, notesMaster: string | undefined): string {
    const { master, titles } = design;
    // Naming the title master is what makes a slide a title slide here; for others the layout is
    // chosen from the slide itself.
    const isTitle = titles !== undefined && slide.masterId === titles.id;
    const layout = isTitle ? layoutIndex.title : layoutOfSlide(slide);
    const name = slideName(index);
    // The page is told which kinds of text its layout covers, so that the shapes can tell when
    // they must state their own style.
    const page = new PagePart(this.#shared, this.#stylesOf(master), kindsOfLayout(layout));
    page.relations.part('slideLayout', layoutName(design, layout));
    const sources = isTitle ? [titles.shapes, master.shapes] : [master.shapes];
    // No footers are added where the slide hides the master's objects, nor on the title layout in
    // a deck whose titles are bare.
    const isBare = !slide.showsMasterObjects || (layout === layoutIndex.title && this.#deck.hasBareTitles);
    const footers = isBare ? [] : footerShapes(slide.footers, slide.shapes, sources);
    // Footers follow the slide's own shapes and so lie on top of them.
    const shapes = shapesXml([...withFooterTexts(slide.shapes, slide.footers), ...footers], page);
    // The list of animated shapes is filled while the shapes are written, so it is empty before
    // that call.
    this.animations.push(...animationOperations(index, page.animated));
    const ground = slide.followsMasterBackground ? '' : background(slide.background, page);
    // This must come before the slide is added, because it puts the link to the notes among the
    // slide's relations. Without a notes master the notes aren't written.
    if (slide.notes && notesMaster) this.#writeNotes(slide, name, page, notesMaster);
    const values = attributes({
      showMasterSp: slide.showsMasterObjects ? undefined : 0,
      show: slide.isHidden ? 0 : undefined,
    });
    const title = slide.name ? ` name="${attributeText(slide.name)}"` : '';
    const markup = `<p:sld ${namespaces}${values}><p:cSld${title}>${ground}${tree(shapes)}</p:cSld>${followsMaster}${transitionXml(child(slide.records, RT.slideShowInfo)?.data)}</p:sld>`;
    this.#add(name, slideType('slide'), markup, page);
    return `<p:sldId id="${firstSlideId + index}" r:id="${this.#parts.relate(presentationPart, 'slide', name)}"/>`;
  }

  #writeNotes({ notes }: PptSlide, slide: string, slidePage: PagePart, notesMaster: string): void {
    const master = this.#deck.notesMaster!;
    const page = new PagePart(this.#shared, this.#stylesOf(master));
    // The notes page leads to its master and its slide, and the slide gets the link back below;
    // the format expects both directions.
    page.relations.part('notesMaster', notesMaster);
    page.relations.part('slide', slide);
    const footers = footerShapes(
      notes!.footers,
      notes!.shapes,
      [master.shapes],
      ['hdr', 'dt', 'ftr', 'sldNum'],
    );
    const shapes = shapesXml([...notes!.shapes, ...footers] as readonly PptShape[], page);
    const markup = `<p:notes ${namespaces}><p:cSld>${tree(shapes)}</p:cSld>${followsMaster}</p:notes>`;
    const name = this.#add('ppt/notesSlides/notesSlide1.xml', slideType('notesSlide'), markup, page);
    slidePage.relations.part('notesSlide', name);
  }

  #writePresentation(
    masters: readonly string[],
    notesMaster: string | undefined,
    slides: readonly string[],
  ): void {
    const { size, notesSize, firstNumber, otherStyle } = this.#deck;
    // The default text style comes from the first master that isn't a title master, or from the
    // deck's other style alone if there is none.
    const main = this.#deck.masters.find(({ masterId }) => masterId === undefined);
    const styles = new TextStyles(main?.styles ?? new Map(), otherStyle);
    const notes = notesMaster
      ? `<p:notesMasterIdLst><p:notesMasterId r:id="${this.#parts.relate(presentationPart, 'notesMaster', notesMaster)}"/></p:notesMasterIdLst>`
      : '';
    // 1 is the format's default, so it is left unsaid.
    const number = attributes({ firstSlideNum: firstNumber === 1 ? undefined : firstNumber });
    // The schema fixes this order of elements: masters, notes master, slides, sizes, text style.
    // An empty list of slides is omitted altogether.
    const markup = [
      `<p:presentation ${namespaces}${number} saveSubsetFonts="1">`,
      `<p:sldMasterIdLst>${masters.join('')}</p:sldMasterIdLst>`,
      notes,
      slides.length > 0 ? `<p:sldIdLst>${slides.join('')}</p:sldIdLst>` : '',
      `<p:sldSz cx="${size.cx}" cy="${size.cy}"/><p:notesSz cx="${notesSize.cx}" cy="${notesSize.cy}"/>`,
      `<p:defaultTextStyle>${levelsXml(styles.of(textKind.other))}</p:defaultTextStyle>`,
      '</p:presentation>',
    ].join('');
    // Each master has a theme; the presentation names the first one.
    const theme = this.#parts.related('ppt/slideMasters/slideMaster1.xml', 'theme');
    if (theme) this.#parts.relate(presentationPart, 'theme', theme);
    this.#parts.take(presentationPart, new TextEncoder().encode(xmlHead + markup));
  }
}

/**
 * Slides find their layout by this name alone, so the order of layoutsOf must agree with
 * layoutIndex. With n kinds of layout, design 0 has files 1 to n and design 1 begins at n + 1.
 */
const layoutName = ({ number }: Design, index: number) =>
  `ppt/slideLayouts/slideLayout${number * Object.keys(layoutIndex).length + index + 1}.xml`;

/**
 * The root group takes id 1, so the shapes inside must be numbered from 2.
 */
const tree = (shapes: string) =>
  `<p:spTree><p:nvGrpSpPr><p:cNvPr id="1" name=""/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="0" cy="0"/><a:chOff x="0" y="0"/><a:chExt cx="0" cy="0"/></a:xfrm></p:grpSpPr>${shapes}</p:spTree>`;

const usualBackground =
  '<p:bg><p:bgPr><a:solidFill><a:schemeClr val="bg1"/></a:solidFill><a:effectLst/></p:bgPr></p:bg>';

/** What fills the page behind everything; nothing where the file doesn't say. */
function background(shape: ArtShape | undefined, { color, picture }: PagePart): string {
  const fill = shape && fillOf(shape.properties, { color, picture }, true);
  // An explicit lack of fill is treated like no statement: a master then gets the usual
  // background, and a slide or layout shows its master's.
  if (!fill || fill.type === 'none') return '';
  return `<p:bg><p:bgPr>${serialize(fillElement(fill))}<a:effectLst/></p:bgPr></p:bg>`;
}
