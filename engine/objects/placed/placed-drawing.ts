// Placed pictures, shapes and groups (a sheet's drawing part, a diagram's drawing) as scene primitives, back to front.
import {
  attrIfAny,
  booleanAttr,
  child,
  childElements,
  descendants,
  numberAttr,
  type XmlNode,
} from '#core/xml/node.ts';
import { usualColors } from '#drawing/colors/color-names.ts';
import { type ColorsBySlot, resolveColorText } from '#drawing/colors/color-text.ts';
import { readColor } from '#drawing/colors/read-color.ts';
import { readCrop } from '#drawing/fills/read-crop.ts';
import { fillElementOf, readFill } from '#drawing/fills/read-fill.ts';
import { outlineOver, readOutline } from '#drawing/fills/read-outline.ts';
import { readAdjustments, readGeometry } from '#drawing/geometry/custom-geometry.ts';
import type { Fill } from '#drawing/model/paint.ts';
import type { SlideTextLine } from '#drawing/model/text.ts';
import { shownEffects, styleFill, styleOutline } from '#drawing/theme/format-scheme.ts';
import type { ThemeStyles } from '#drawing/theme/theme-styles.ts';
import { outlineOf } from '#painting/shapes/outlines.ts';
import { picturePrimitives } from '#painting/shapes/picture-primitives.ts';
import { recolorFilters } from '#painting/shapes/recolor.ts';
import { reflectShapeText } from '#painting/shapes/shape-effects.ts';
import { shapePrimitives } from '#painting/shapes/shape-primitives.ts';
import { onFace, solidText } from '#painting/space/solid.ts';
import { readTextBody } from '#shapes/format/read-text-body.ts';
import { layOutTextBody } from '#text/body/lay-out-body.ts';
import { paintLayout } from '#text/paint/paint-layout.ts';
import { placeUpright } from '#text/paint/place-upright.ts';
import { LevelStyles } from '#text/reading/level-styles.ts';
import { readTextLines } from '#text/reading/lines.ts';
import type { TextSurroundings } from '#text/reading/text-surroundings.ts';
import type { Box, Primitive, SceneSource } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { emuPerPoint } from '#types/units.ts';
import { drawingTheme } from './drawing-theme.ts';
import { composeGroupPlacement, type DrawingTransform, readDrawingTransform } from './group-placement.ts';

export interface DrawingHost {
  /** Its part's tree, or what was read of it. */
  readonly theme: XmlNode | ThemeStyles | undefined;
  readonly measure: TextMeasurer;
  /** The point of a `from` or `to` marker in scene units; nothing for a marker outside the sheet. */
  readonly marker: (marker: XmlNode) => { readonly x: number; readonly y: number } | undefined;
  /** The picture behind a relationship of the drawing part as a data URI; nothing where it can't be shown. */
  readonly picture: (relationshipId: string) => string | undefined;
  /** The same for a picture that stands by itself, which scenes may know by a name. */
  readonly photo?: (relationshipId: string) => string | undefined;
  /** The drawing (SVG) behind one, in the colors of the theme. */
  readonly drawing?: (relationshipId: string, colors: ColorsBySlot) => string | undefined;
  /** Paints what else an anchor may hold: charts, diagrams, controls. */
  readonly graphic?: (frame: XmlNode, box: Box, source: SceneSource) => readonly Primitive[];
  /** Told of each object that could not be drawn. */
  readonly diagnose?: (message: string) => void;
}

/** One object of the drawing: its anchor's element, where it stands, and what it shows. */
export interface DrawnObject {
  readonly anchor: XmlNode;
  readonly box: Box;
  /** Laid out when somebody first asks: of hundreds of objects, few are in view. */
  readonly primitives: readonly Primitive[];
}

/** The objects of a drawing part's tree in their painting order. */
export function layoutDrawing(part: string, drawing: XmlNode, host: DrawingHost): DrawnObject[] {
  const painter = new DrawingPainter(part, host);
  return childElements(drawing).flatMap(anchor => {
    const box = anchorBox(anchor, host);
    const contents = anchorContents(anchor);
    if (!box || contents.length === 0) return [];
    if (booleanAttr(objectIdentity(contents[0]), 'hidden')) return [];
    let primitives: readonly Primitive[] | undefined;
    const object: DrawnObject = {
      anchor,
      box,
      get primitives() {
        return (primitives ??= firstDrawn(painter, contents, box));
      },
    };
    return [object];
  });
}

/** What can't be drawn may have brought something simpler along. */
function firstDrawn(painter: DrawingPainter, contents: readonly XmlNode[], box: Box): readonly Primitive[] {
  for (const element of contents) {
    const drawn = painter.paint(element, box);
    if (drawn.length > 0) return drawn;
  }
  return [];
}

const drawable = new Set(['sp', 'cxnSp', 'pic', 'grpSp', 'graphicFrame']);
const isDrawable = (name: string) => drawable.has(name);

/** What an anchor holds, and behind it what stands in for that where it isn't known. */
export function anchorContents(anchor: XmlNode): readonly XmlNode[] {
  const own = childElements(anchor).find(each => isDrawable(each.name));
  if (own) return [own];
  const choices = child(anchor, 'AlternateContent');
  return ['Choice', 'Fallback'].flatMap(
    name => childElements(child(choices, name)).find(each => isDrawable(each.name)) ?? [],
  );
}

/** The element with an object's id, name and description. */
export const objectIdentity = (content: XmlNode): XmlNode | undefined =>
  childElements(content).flatMap(each => child(each, 'cNvPr') ?? [])[0];

/** From both markers, or from one and a size. */
export function anchorBox(anchor: XmlNode, { marker }: Pick<DrawingHost, 'marker'>): Box | undefined {
  const [from, to] = ['from', 'to'].map(name => child(anchor, name));
  const start = from && marker(from);
  const end = to && marker(to);
  if (start && end) return { ...start, width: end.x - start.x, height: end.y - start.y };
  const extent = child(anchor, 'ext');
  const place = child(anchor, 'pos');
  const origin =
    start ??
    (place && { x: numberAttr(place, 'x', 0) / emuPerPoint, y: numberAttr(place, 'y', 0) / emuPerPoint });
  if (!extent || !origin) return undefined;
  const [width, height] = [
    numberAttr(extent, 'cx', 0) / emuPerPoint,
    numberAttr(extent, 'cy', 0) / emuPerPoint,
  ];
  return { ...origin, width, height };
}

const propertiesOf = (element: XmlNode) => child(element, 'spPr') ?? child(element, 'grpSpPr');

const stylesOf = (theme: DrawingHost['theme']): ThemeStyles =>
  theme && 'format' in theme ? theme : drawingTheme(theme);

class DrawingPainter {
  readonly #part: string;
  readonly #host: DrawingHost;
  readonly #context: TextSurroundings & { readonly theme: ThemeStyles };

  constructor(part: string, host: DrawingHost) {
    this.#part = part;
    this.#host = host;
    this.#context = { path: part, colors: usualColors, theme: stylesOf(host.theme) };
  }

  /** An element that fills its box; how it is turned stands in the element itself. */
  paint(element: XmlNode, box: Box, groupFill?: Fill): readonly Primitive[] {
    if (![box.x, box.y, box.width, box.height].every(Number.isFinite)) return [];
    const own = readDrawingTransform(child(propertiesOf(element), 'xfrm'));
    if (element.name === 'grpSp') {
      const group = own ?? { ...box, rotation: 0, flipH: false, flipV: false };
      return this.#group(element, uprightBox(box, group.rotation), [group], groupFill);
    }
    const { rotation = 0, flipH = false, flipV = false } = own ?? {};
    return this.#object(element, { ...uprightBox(box, rotation), rotation, flipH, flipV }, groupFill);
  }

  #object(element: XmlNode, frame: DrawingTransform, groupFill: Fill | undefined): readonly Primitive[] {
    const source = this.#source(element);
    if (element.name === 'pic') return this.#picture(element, frame, source);
    if (element.name === 'graphicFrame') return this.#host.graphic?.(element, frame, source) ?? [];
    return this.#shape(element, frame, groupFill, source);
  }

  #source(element: XmlNode): SceneSource {
    const identity = descendants(element, 'cNvPr')[0];
    const id = attrIfAny(identity, 'id');
    return {
      part: this.#part,
      address: attrIfAny(identity, 'name') ?? 'text-box',
      ...(id && { objectId: `${this.#part}#drawing:${id}` }),
    };
  }

  #group(
    element: XmlNode,
    frame: Box,
    groups: readonly DrawingTransform[],
    outerFill: Fill | undefined,
  ): readonly Primitive[] {
    const properties = child(element, 'grpSpPr');
    const stated = fillElementOf(properties);
    const fill = stated && stated.name !== 'grpFill' ? readFill(stated, this.#context.colors) : outerFill;
    return childElements(element).flatMap(member => {
      const own =
        isDrawable(member.name) && readDrawingTransform(child(propertiesOf(member) ?? member, 'xfrm'));
      if (!own) return [];
      if (member.name === 'grpSp') return this.#group(member, frame, [...groups, own], fill);
      return this.#object(member, composeGroupPlacement(groups, own, frame), fill);
    });
  }

  #look(element: XmlNode, frame: Box, groupFill: Fill | undefined) {
    const { colors, theme } = this.#context;
    const properties = child(element, 'spPr');
    const style = child(element, 'style');
    const stated = fillElementOf(properties);
    const fill =
      stated?.name === 'grpFill'
        ? groupFill
        : (readFill(stated, colors) ?? styleFill(child(style, 'fillRef'), theme.format, colors));
    const below = styleOutline(child(style, 'lnRef'), theme.format, colors);
    const effects = shownEffects(properties, style, theme.format, colors);
    const adjustments = readAdjustments(child(properties, 'prstGeom'));
    return {
      geometry: readGeometry(properties, frame.width * emuPerPoint, frame.height * emuPerPoint, emuPerPoint),
      line: outlineOver(readOutline(child(properties, 'ln'), colors), below),
      ...(adjustments && { adjustments }),
      ...(fill && { fill }),
      ...(effects && { effects }),
    };
  }

  #picture(element: XmlNode, frame: DrawingTransform, source: SceneSource): readonly Primitive[] {
    const blipFill = child(element, 'blipFill');
    const fill = readFill(blipFill, this.#context.colors);
    const pictureOf = this.#host.photo ?? this.#host.picture;
    const dataUri = this.#drawing(fill) ?? (fill?.imageRelationshipId && pictureOf(fill.imageRelationshipId));
    if (!fill || !dataUri) {
      this.#host.diagnose?.(`The picture ${source.address} can't be shown.`);
      return shapePrimitives(
        { fill: { type: 'solid', color: '#f2f2f2' }, line: { color: '#bfbfbf' } },
        frame,
        { source },
      );
    }
    const { fill: _, ...look } = this.#look(element, frame, undefined);
    const crop = readCrop(blipFill);
    const { colors } = this.#context.theme;
    const filters = recolorFilters(fill, colors);
    const picture = {
      ...look,
      dataUri,
      ...(crop && { crop }),
      ...(fill.imageOpacity !== undefined && { opacity: fill.imageOpacity }),
      ...(filters && { filters }),
    };
    return picturePrimitives(picture, frame, { source, colors });
  }

  /** Sharp at any size, where the picture beside it isn't. */
  #drawing(fill: Fill | undefined): string | undefined {
    const { svgRelationshipId: id } = fill ?? {};
    return id ? this.#host.drawing?.(id, this.#context.theme.colors) : undefined;
  }

  #shape(
    element: XmlNode,
    frame: DrawingTransform,
    groupFill: Fill | undefined,
    source: SceneSource,
  ): readonly Primitive[] {
    const { colors } = this.#context.theme;
    const look = this.#look(element, frame, groupFill);
    const pictureOf = (fill: Fill) => {
      const { imageRelationshipId: id } = fill;
      return this.#drawing(fill) ?? (id ? this.#host.picture(id) : undefined);
    };
    const shape = shapePrimitives(look, frame, { source, colors, pictureOf });
    const text = element.name === 'sp' ? this.#text(element, frame, look, source) : [];
    return [...reflectShapeText(shape, text), ...text];
  }

  #text(
    element: XmlNode,
    frame: DrawingTransform,
    look: Pick<Parameters<typeof shapePrimitives>[0], 'geometry' | 'adjustments' | 'effects'>,
    source: SceneSource,
  ): readonly Primitive[] {
    const body = child(element, 'txBody');
    if (!body) return [];
    const context = this.#context;
    const { geometry, adjustments } = look;
    const { left, top, right, bottom } = outlineOf(geometry!, frame.width, frame.height, adjustments).textBox;
    const bodyProperties = child(body, 'bodyPr');
    const textBody = {
      ...readTextBody(bodyProperties ? [bodyProperties] : [], context),
      textLines: linesIn(body, context),
    };
    const box = { x: left, y: top, width: right - left, height: bottom - top };
    const { measure } = this.#host;
    const layout = layOutTextBody(textBody, box, {
      measure,
      colors: context.theme.colors,
      ...usualLetters(element, context),
    });
    const flat = placeUpright(paintLayout(layout, measure), frame, textBody.textRotation);
    const solid = solidText(flat, frame, textBody.textThreeD, context.theme.colors);
    const space = textBody.flatText ? undefined : look.effects?.space;
    return onFace(solid, frame, space).map(primitive => ({ ...primitive, source }));
  }
}

type ThemedSurroundings = TextSurroundings & { readonly theme: ThemeStyles };

/** What a shape's letters look like where its text says nothing. */
function usualLetters(shape: XmlNode, { theme, colors }: ThemedSurroundings) {
  const fontRef = child(child(shape, 'style'), 'fontRef');
  const { major, minor } = theme.fonts;
  return {
    family: (attrIfAny(fontRef, 'idx') === 'major' ? major : minor).latin,
    faces: theme.fonts,
    color: resolveColorText(readColor(fontRef, colors), theme.colors) ?? '#000000',
  };
}

/** The text of a shape, and what its letters look like where that says nothing; for `theme` see `DrawingHost`. */
export function textOfShape(shape: XmlNode, theme: DrawingHost['theme']) {
  const body = child(shape, 'txBody');
  const context = { path: '', colors: usualColors, theme: stylesOf(theme) };
  return { lines: body ? linesIn(body, context) : [], usual: usualLetters(shape, context) };
}

const knownLines = new WeakMap<
  XmlNode,
  { readonly theme: ThemeStyles; readonly lines: readonly SlideTextLine[] }
>();

/**
 * The same records for the same text: a sheet's objects are laid out again with each edit, and set paragraphs are kept
 * by theirs.
 */
function linesIn(
  body: XmlNode,
  context: TextSurroundings & { readonly theme: ThemeStyles },
): readonly SlideTextLine[] {
  const { theme } = context;
  const known = knownLines.get(body);
  if (known?.theme === theme) return known.lines;
  const lines = readTextLines(body, new LevelStyles(undefined, child(body, 'lstStyle'), context), context);
  knownLines.set(body, { theme, lines });
  return lines;
}

/** Cell anchors hold the box that a turned object covers when it lies on its side. */
export function uprightBox(box: Box, rotation: number): Box {
  const turn = ((rotation % 180) + 180) % 180;
  if (turn < 45 || turn >= 135) return box;
  const { x, y, width, height } = box;
  return { x: x + (width - height) / 2, y: y + (height - width) / 2, width: height, height: width };
}
