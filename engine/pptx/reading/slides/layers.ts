// Masters and layouts as slides inherit from them: placeholders, text styles and what they show behind a slide.

import { attr, attrIfAny, booleanAttr, child, type XmlNode } from '#core/xml/node.ts';
import type { ColorContext } from '#drawing/colors/read-color.ts';
import { readThemeStyles } from '#drawing/theme/theme-styles.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { SlideLayout, SlideMaster } from '#pptx/deck-model/slide.ts';
import type { ColorMap, SlideTheme } from '#pptx/deck-model/theme.ts';
import type { ListedPart } from '#pptx/reading/package/deck-package.ts';
import type { DeckContext, PartContext } from '#pptx/reading/part-context.ts';
import {
  layoutCounterpart,
  type MasterTextStyles,
  masterCounterpart,
  type PlaceholderSource,
  placeholdersOf,
} from '#pptx/reading/placeholders/placeholder-source.ts';
import type { PlaceholderInfo } from '#pptx/reading/shapes/identity.ts';
import { readShapes, type ShapeSurroundings } from '#pptx/reading/shapes/read-shapes.ts';
import { LevelStyles } from '#text/reading/level-styles.ts';
import { type Background, readBackground } from './backgrounds.ts';
import { readGuides } from './guides.ts';
import { themeRecord } from './theme-record.ts';
import { readTransition } from './transition.ts';

const plainColorMap: ColorMap = { bg1: 'lt1', tx1: 'dk1', bg2: 'lt2', tx2: 'dk2' };

const treeOf = (root: XmlNode | undefined) => child(child(root, 'cSld'), 'spTree');

/** The color map that a slide or layout puts in the place of its master's; nothing when it keeps that. */
export function colorMapOverride(root: XmlNode | undefined): ColorMap | undefined {
  return child(child(root, 'clrMapOvr'), 'overrideClrMapping')?.attributes;
}

/** A master under one color map: its own, or that of a layout or slide which looks at it with other colors. */
export class MasterLayer {
  readonly path: string;
  readonly root: XmlNode | undefined;
  readonly colorMap: ColorMap;
  readonly context: PartContext;
  readonly styles: MasterTextStyles;
  readonly textBox: LevelStyles;
  readonly placeholders: readonly PlaceholderSource[];
  readonly #theme: XmlNode | undefined;
  #shapes: readonly SlideShape[] | undefined;
  #background: Background | undefined;

  constructor(path: string, deck: DeckContext, colorMap?: ColorMap) {
    this.path = path;
    this.root = deck.package.tree(path);
    this.colorMap = colorMap ?? child(this.root, 'clrMap')?.attributes ?? plainColorMap;
    const themePath = deck.package.related(path, 'theme');
    this.#theme = themePath === undefined ? undefined : deck.package.tree(themePath);
    const colors: ColorContext = { colorMap: this.colorMap };
    this.context = {
      ...deck,
      path,
      colors,
      theme: { ...readThemeStyles(this.#theme), ...(themePath && { path: themePath }) },
    };
    const texts = child(this.root, 'txStyles');
    const notes = child(this.root, 'notesStyle');
    const defaults = child(deck.package.presentation, 'defaultTextStyle');
    const style = (name: string) => new LevelStyles(undefined, notes ?? child(texts, name), this.context);
    // Placeholders follow the master alone; all other text the deck's defaults, whose gaps the master fills.
    this.styles = { title: style('titleStyle'), body: style('bodyStyle'), other: style('otherStyle') };
    const main = { ...this.context, path: deck.package.mainPath };
    this.textBox = new LevelStyles(this.styles.other, defaults, main);
    this.placeholders = placeholdersOf(treeOf(this.root), this.context, () => undefined, this.styles);
  }

  /** Everything that stands on the master, placeholders included. */
  get shapes(): readonly SlideShape[] {
    this.#shapes ??= readShapes(treeOf(this.root), this.surroundings);
    return this.#shapes;
  }

  /** What the master's own shapes inherit. */
  get surroundings(): ShapeSurroundings {
    return {
      context: this.context,
      master: this.styles,
      textBox: this.textBox,
      below: () => undefined,
    };
  }

  get background(): Background {
    this.#background ??= readBackground(this.root, this.context) ?? {};
    return this.#background;
  }

  get theme(): SlideTheme {
    return themeRecord(this.#theme, this.context.theme, this.colorMap);
  }

  get name(): string {
    return attr(child(this.root, 'cSld'), 'name') || attr(this.#theme, 'name').trim() || 'Master';
  }

  record(listed: ListedPart): SlideMaster {
    const guides = readGuides(this.root, [], this.context.colors);
    return {
      id: this.path,
      ...(listed.number !== undefined && { registrationId: listed.number }),
      name: this.name,
      ...(booleanAttr(this.root, 'preserve') && { preserved: true }),
      theme: this.theme,
      colorMap: this.colorMap,
      shapes: this.shapes,
      ...(guides && { guides }),
      ...this.background,
    };
  }
}

/** A layout under one color map, over its master under the same. */
export class LayoutLayer {
  readonly path: string;
  readonly root: XmlNode | undefined;
  readonly master: MasterLayer;
  readonly context: PartContext;
  readonly placeholders: readonly PlaceholderSource[];
  #own: readonly SlideShape[] | undefined;
  #shown: readonly SlideShape[] | undefined;
  #background: Background | undefined;

  constructor(path: string, master: MasterLayer) {
    this.path = path;
    this.master = master;
    this.root = master.context.package.tree(path);
    this.context = { ...master.context, path };
    const below = (info: PlaceholderInfo) => masterCounterpart(info, master.placeholders);
    this.placeholders = placeholdersOf(treeOf(this.root), this.context, below, master.styles);
  }

  /** What the shapes of a slide on this layout inherit; `context` is the slide's. */
  surroundings(context: PartContext): ShapeSurroundings {
    return {
      context,
      master: this.master.styles,
      textBox: this.master.textBox,
      below: info =>
        layoutCounterpart(info, this.placeholders) ?? masterCounterpart(info, this.master.placeholders),
    };
  }

  /** What the layout's own shapes inherit. */
  get ownSurroundings(): ShapeSurroundings {
    return {
      ...this.surroundings(this.context),
      below: info => masterCounterpart(info, this.master.placeholders),
    };
  }

  get ownShapes(): readonly SlideShape[] {
    this.#own ??= readShapes(treeOf(this.root), this.ownSurroundings);
    return this.#own;
  }

  get hidesMaster(): boolean {
    return booleanAttr(this.root, 'showMasterSp') === false;
  }

  /** What a slide on this layout shows beneath its own shapes: no placeholders, those are the slide's to fill. */
  get shownShapes(): readonly SlideShape[] {
    this.#shown ??= [
      ...(this.hidesMaster ? [] : decoration(this.master.shapes, 'master')),
      ...decoration(this.ownShapes, 'layout'),
    ];
    return this.#shown;
  }

  get background(): Background {
    this.#background ??= readBackground(this.root, this.context) ?? this.master.background;
    return this.#background;
  }

  record(listed: ListedPart): SlideLayout {
    const type = attrIfAny(this.root, 'type');
    const transition = readTransition(this.root, this.context);
    const guides = readGuides(this.root, [], this.context.colors);
    return {
      ...this.head(listed),
      ...(type && { layoutType: type }),
      ...(booleanAttr(this.root, 'preserve') && { preserved: true }),
      shapes: this.shownShapes,
      ownShapes: this.ownShapes,
      masterPlaceholderShapes: this.master.shapes.filter(shape => shape.isPlaceholder),
      colorMap: this.master.colorMap,
      colorMapInheritedFromMaster: colorMapOverride(this.root) === undefined,
      hideBackgroundGraphics: this.hidesMaster,
      backgroundInheritedFromMaster: child(child(this.root, 'cSld'), 'bg') === undefined,
      ...this.background,
      ...(transition && { transition }),
      ...(guides && { guides }),
    };
  }

  /** What is known of a layout without reading its shapes. */
  head(listed: ListedPart): Pick<SlideLayout, 'id' | 'partPath' | 'masterId' | 'layoutName' | 'masterName'> {
    return {
      id: listed.number ?? 0,
      partPath: this.path,
      masterId: this.master.path,
      layoutName: attr(child(this.root, 'cSld'), 'name'),
      masterName: this.master.name,
    };
  }
}

/** The shapes that aren't placeholders, marked with the layer that they come from. */
function decoration(shapes: readonly SlideShape[], sourceLayer: 'layout' | 'master'): SlideShape[] {
  return shapes.filter(shape => !shape.isPlaceholder).map(shape => ({ ...shape, sourceLayer }));
}
