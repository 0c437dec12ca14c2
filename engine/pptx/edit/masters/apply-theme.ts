// Gives slides another design: other colors and fonts, or everything that a theme file or another presentation has.
import type { ThemeLook } from '#drawing/theme/write-theme.ts';
import { childNamed } from '#pptx/building/find-elements.ts';
import { layoutUnder } from '#pptx/building/other-decks/copy-design.ts';
import { matchIdenticalMaster } from '#pptx/building/other-decks/match-masters.ts';
import { linkedPart } from '#pptx/building/package-links.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { getSlideSize, resizeSlides } from '#pptx/building/slide-size/resize-slides.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { bodyFontOf, refitDiagramTexts } from '#pptx/edit/shapes/update/resized-diagrams.ts';
import { changeDesign, linkLayout } from '#pptx/edit/slides/change-layout.ts';
import { cloneRelatedPartGraph } from '#pptx/stored/copied-parts/copy-related.ts';
import { rootElement } from '#pptx/stored/markup/element.ts';
import { openThemeArchive, type ThemeArchive } from '#pptx/themes/theme-archive.ts';
import { carryDeckText, deckTextOf } from './deck-text.ts';
import { addMasterCopy, type CopiedMaster, masterAt, masterOfSlide } from './master-list.ts';
import { linkTheme, setGround, writeMasterLook } from './theme-look.ts';
import { dropMastersLeftUnused, mastersUsedBySlides, removeMaster } from './unused-masters.ts';

export interface ThemeEdit extends ThemeLook {
  readonly themeName?: string;
  /** The slides that take the theme on. */
  readonly slideIndices?: readonly number[];
  /** The master that takes it on, when no slides are named. */
  readonly masterPath?: string;
  /** Slides are dark and their text is light, or the other way around; without it that stays. */
  readonly darkGround?: boolean;
  /** The bytes of a theme file or presentation. */
  readonly themeArchive?: Uint8Array;
}

/** Applies a theme. A master of which only some slides are meant stays as it is, and they go to a copy of it. */
export function applyTheme(scope: EditScope, edit: ThemeEdit): void {
  const before = mastersUsedBySlides(scope.builder);
  const archive = edit.themeArchive && openThemeArchive(edit.themeArchive);
  const groups = groupsOf(scope, edit);
  const source = archive?.masterPath === undefined ? undefined : designSource(archive, scope.builder);
  const count = groups.reduce((sum, { slides }) => sum + slides.length, 0);
  // Text boxes on other slides would change, too.
  if (source && count === scope.builder.getSlidePartPaths().length) takeDefaultText(scope.builder, source);
  /** One for all slides, whatever they stood on. */
  let brought: CopiedMaster | undefined;
  for (const { master, slides, isWhole } of groups) {
    if (archive?.masterPath && source) {
      brought ??= bringDesign(scope, source, archive.masterPath, master);
      putOnDesign(scope, brought, slides);
      continue;
    }
    const font = bodyFontOf(scope.parts, master);
    const target = isWhole ? master : copyDesignFor(scope, master, slides, edit.themeName);
    if (archive) {
      const route = { parts: scope.parts, sourceParts: archive.parts };
      linkTheme(scope, target, cloneRelatedPartGraph(route, archive.themePath));
    }
    writeMasterLook(scope, target, edit);
    if (edit.darkGround !== undefined) setGround(scope, target, edit.darkGround);
    for (const slide of slides) refitDiagramTexts(scope, slide, font);
  }
  dropMastersLeftUnused(scope.builder, before, scope.neededMasters());
}

interface Group {
  readonly master: string;
  /** The chosen slides on it. */
  readonly slides: readonly string[];
  /** Whether no other slides are on it. */
  readonly isWhole: boolean;
}

function groupsOf(scope: EditScope, { slideIndices = [], masterPath }: ThemeEdit): readonly Group[] {
  const { builder } = scope;
  const all = Map.groupBy(builder.getSlidePartPaths(), slide => masterOfSlide(builder, slide));
  if (slideIndices.length === 0) {
    if (masterPath === undefined) return [];
    const master = masterAt(builder, scope.part(masterPath)).partPath;
    return [{ master, slides: all.get(master) ?? [], isWhole: true }];
  }
  const chosen = new Set(slideIndices.map(index => scope.slide(index)));
  const doomed = scope.doomedSlides();
  return [...all].flatMap(([master, slides]) => {
    const own = slides.filter(slide => chosen.has(slide));
    return own.length === 0
      ? []
      : [{ master, slides: own, isWhole: slides.every(slide => chosen.has(slide) || doomed.has(slide)) }];
  });
}

/** A copy of a master with the slides on its layouts, each where it was on the original. */
function copyDesignFor(
  scope: EditScope,
  master: string,
  slides: readonly string[],
  themeName: string | undefined,
): string {
  const copy = addMasterCopy(scope, scope.builder, master, themeName?.trim() || 'Theme');
  for (const slide of slides) {
    const layout = copy.layouts.get(linkedPart(scope.parts, slide, 'slideLayout') ?? '');
    if (layout !== undefined) linkLayout(scope, slide, layout);
  }
  return copy.master.partPath;
}

/** Brings a file's master along, which takes over what the deck's own says in footers and prompts. */
function bringDesign(
  scope: EditScope,
  source: PptxBuilder,
  masterPath: string,
  master: string,
): CopiedMaster {
  const text = deckTextOf(scope, master);
  const copy = addMasterCopy(scope, source, masterPath);
  for (const path of [copy.master.partPath, ...copy.layouts.values()]) carryDeckText(scope, path, text);
  return knownDesign(scope, copy) ?? copy;
}

/** How text looks that no placeholder says more of, such as its size in text boxes. */
function takeDefaultText(builder: PptxBuilder, source: PptxBuilder): void {
  const styleIn = (xml: string) => childNamed(rootElement(xml), 'defaultTextStyle');
  const text = builder.getPresentationXml();
  const [own, other] = [styleIn(text), styleIn(source.getPresentationXml())];
  if (own && other) builder.setPresentationXml(text.slice(0, own.start) + other.xml + text.slice(own.end));
}

/** The same design where other slides have it already: then the copy goes again. */
export function knownDesign({ builder }: EditScope, copy: CopiedMaster): CopiedMaster | undefined {
  const layouts = matchIdenticalMaster(builder, builder, copy.master);
  const [first] = layouts?.values() ?? [];
  const master = builder
    .getSlideMasterCatalog()
    .find(each => each.layouts.some(({ partPath }) => partPath === first));
  if (!layouts || !master || master.partPath === copy.master.partPath) return undefined;
  removeMaster(builder, copy.master.partPath);
  return { master, layouts };
}

/** Puts slides on those layouts of the master that are like theirs. */
function putOnDesign(scope: EditScope, { master }: CopiedMaster, slides: readonly string[]): void {
  const { builder } = scope;
  for (const [layout, own] of Map.groupBy(slides, each => linkedPart(builder.parts, each, 'slideLayout')!)) {
    const next = layoutUnder(builder, master, builder, layout);
    for (const slide of own) changeDesign(scope, slide, next);
  }
}

/** The file as a presentation with slides of the deck's size. */
function designSource({ parts, presentationPath }: ThemeArchive, builder: PptxBuilder): PptxBuilder {
  const source = new PptxBuilder(parts, presentationPath);
  const [size, own] = [getSlideSize(builder), getSlideSize(source)];
  if (size && own) resizeSlides(source, size);
  return source;
}
