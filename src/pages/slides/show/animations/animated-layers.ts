// Cuts a drawn slide where something on it moves or plays on its own.
import type { ReadySlide } from '#pages/slides/deck/deck-session.ts';
import type { Place } from '#pages/slides/show/animations/looks/look.ts';
import type { AnimationEffect } from '#pptx/deck-model/animations.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { paragraphAddress } from '#text/model/text-addresses.ts';
import type { Primitive, SceneSource } from '#types/scene.ts';
import type { DrawnShape } from '#viewer/stage/slide-stage.ts';
import { keyOf } from './animation-steps.ts';
import { piecesOfChart } from './chart-parts.ts';
import { piecesOfText, type TextPiece, textPlace } from './text-pieces.ts';

/** What is drawn in one go: things that never change together, or one that does. */
export interface Layer {
  readonly primitives: Primitive[];
  /** The background, and what the slide has from its layout and master. */
  readonly isBehind?: boolean;
  readonly part?: string;
  readonly place: Place;
  /** The film or sound that it shows. */
  readonly clip?: SlideShape;
  /** Its letters or words, where an effect reaches one after the other. */
  readonly pieces?: readonly TextPiece[];
}

const wholeSlide: Place = { left: 0, top: 0, right: 1, bottom: 1 };

/** The slide from back to front, cut where something has effects of its own. */
export function layersOf(
  { slide, drawn }: ReadySlide,
  effects: readonly AnimationEffect[],
): readonly Layer[] {
  const layers: Layer[] = [{ primitives: [...drawn.background], isBehind: true, place: wholeSlide }];
  let isBehind = true;
  const add = (primitives: readonly Primitive[], part?: string, place = wholeSlide) => {
    const last = layers.at(-1)!;
    if (last.part === part && last.isBehind === isBehind && !last.clip) last.primitives.push(...primitives);
    else layers.push({ primitives: [...primitives], isBehind, ...(part && { part }), place });
  };
  for (const each of drawn.shapes) {
    const layer = layerOf(each.shape);
    isBehind = layer !== undefined;
    const there = effects.filter(effect => effect.layer === layer);
    const around = layer ? drawn.shapes.map(({ shape }) => shape) : slide.shapes;
    const shape = movingShape(each, around, new Set(there.map(({ shapeId }) => shapeId)));
    const own = there.filter(({ shapeId }) => shapeId === shape?.id);
    if (each.shape.media) {
      const part = keyOf({ shapeId: shape?.id ?? each.shape.id });
      const place = placeOf(each.shape, drawn);
      layers.push({ primitives: [...each.primitives], part, place, clip: each.shape });
      continue;
    }
    if (!shape || own.length === 0) {
      add(each.primitives);
      continue;
    }
    const ofDiagram = own.filter(({ diagramPart }) => diagramPart);
    if (ofDiagram.length > 0) {
      const { smartArtShapeModelId: id } = each.shape;
      // What was added to the diagram since is there when all of it is.
      const effect = ofDiagram.find(({ diagramPart }) => diagramPart === id) ?? ofDiagram.at(-1)!;
      add(each.primitives, keyOf(effect), placeOf(each.shape, drawn));
      continue;
    }
    const place = placeOf(shape, drawn);
    const whole = own.some(({ paragraphs, chartPart }) => !paragraphs && !chartPart)
      ? keyOf({ shapeId: shape.id, ...(layer && { layer }) })
      : undefined;
    const chartParts = own.filter(({ chartPart }) => chartPart);
    const piecesOf =
      chartParts.length > 0 ? piecesOfChart(chartParts, each.shape, each.primitives) : undefined;
    const sources = textSources(each.primitives);
    const first = layers.length;
    for (const item of each.primitives) {
      const pieces = piecesOf?.(item) ?? [];
      for (const { piece, effect } of pieces) add([piece], keyOf(effect), place);
      if (pieces.length > 0) continue;
      const effect = own.find(({ paragraphs }) => paragraphs && isIn(sources(item), paragraphs));
      const part = effect ? keyOf(effect) : whole;
      // The bodies of thick letters are drawn before all faces, but belong to their paragraph.
      const known = effect && layers.slice(first).find(layer => layer.part === part);
      if (known) known.primitives.push(item);
      else add([item], part, place);
    }
  }
  return layers.map(layer => {
    const by = effects.find(effect => effect.pieces && keyOf(effect) === layer.part)?.pieces?.by;
    return by && !layer.clip ? { ...layer, pieces: piecesOfText(layer, by, drawn) } : layer;
  });
}

/** The shape itself or the group around it that has effects. */
function movingShape(
  { shape }: DrawnShape,
  shapes: readonly SlideShape[],
  moving: ReadonlySet<number>,
): SlideShape | undefined {
  const { sourceLayer } = shape;
  if (sourceLayer === 'ink') return undefined;
  let each: SlideShape | undefined = shape;
  while (each && !moving.has(each.id)) {
    const group: number | undefined = each.parentGroupId;
    each =
      group === undefined
        ? undefined
        : shapes.find(({ id, sourceLayer: layer }) => id === group && layer === sourceLayer);
  }
  return each;
}

/** Old ink is nothing that an effect could name. */
const layerOf = ({ sourceLayer }: SlideShape): AnimationEffect['layer'] =>
  sourceLayer === 'ink' ? undefined : sourceLayer;

/** What a drawing shows; copies behind a text, which make it look thick, show the same as that. */
function textSources(primitives: readonly Primitive[]): (item: Primitive) => SceneSource | undefined {
  const known = new Map<string, SceneSource>();
  for (const item of primitives)
    if (item.kind === 'text' && item.source) known.set(textPlace(item), item.source);
  return item => item.source ?? (item.kind === 'text' ? known.get(textPlace(item)) : undefined);
}

function isIn(source: SceneSource | undefined, [first, last]: readonly [number, number]): boolean {
  const { address, objectId } = source ?? {};
  if (!address || !objectId) return false;
  for (let index = first; index <= last; index++) {
    const paragraph = paragraphAddress(objectId, index);
    if (address === paragraph || address.startsWith(`${paragraph}/`)) return true;
  }
  return false;
}

function placeOf({ left, top, width, height }: SlideShape, slide: ReadySlide['drawn']): Place {
  const [x, y] = [slide.width, slide.height];
  return { left: left / x, top: top / y, right: (left + width) / x, bottom: (top + height) / y };
}
