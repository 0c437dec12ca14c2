// How text and a drawing share the page: in the line, side by side, or one over the other.
import { removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first, walkShared } from '#core/lossless/find.ts';
import { type LosslessNode, localName, tagPrefix } from '#core/lossless/node.ts';
import type { NodePosition, WordPosition } from '#docx/edit/document/positions.ts';
import {
  type Drawing,
  type DrawingPlace,
  drawingCommand,
  drawingsIn,
  isFloating,
} from '#docx/edit/objects/find-drawing.ts';
import { emu } from '#docx/edit/objects/namespaces.ts';
import { olderLayer, stackOlder, wrapOlder } from '#docx/edit/objects/older/older-layout.ts';
import { settleTurnReserve, turnReserve } from '#docx/edit/objects/room/turn-reserve.ts';
import { numberOf } from '#docx/edit/objects/stored-numbers.ts';
import { putVmlInLine, setVmlStyle } from '#docx/edit/objects/vml-style.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import type { TextWrap } from './frame-changes.ts';
import { drawingOffsets } from './relocate-drawing.ts';
import { wrapOutline } from './wrap-outline.ts';

const wrapNames: Readonly<Record<Exclude<TextWrap, 'inline'>, string>> = {
  square: 'wrapSquare',
  tight: 'wrapTight',
  through: 'wrapThrough',
  topAndBottom: 'wrapTopAndBottom',
  behind: 'wrapNone',
  front: 'wrapNone',
};

/** A drawing that leaves the line stays near it: `x` and `y` count from the text column and the paragraph's top. */
export const wrapText =
  (
    place: DrawingPlace,
    wrap: TextWrap,
    at: { readonly x: number; readonly y: number } = { x: 0, y: 0 },
  ): WordCommand =>
  edit => {
    const { document, selection } = edit;
    const node = document.paragraph(place.paragraph)?.node;
    const before = node && drawingOffsets(node, place);
    writeWrap(place, wrap, at)(edit);
    const after = before && drawingOffsets(edit.current(node), place);
    if (!after) return undefined;
    // Only in the line is it a character: the selection would go on with the next one.
    const by = after.end - after.start - (before.end - before.start);
    const moved = ({ paragraph, offset }: WordPosition): NodePosition => ({
      paragraph: edit.current(document.paragraph(paragraph)!.node),
      offset: paragraph === place.paragraph && offset > before.start ? offset + by : offset,
    });
    return by === 0 ? undefined : { anchor: moved(selection.anchor), focus: moved(selection.focus) };
  };

const writeWrap = (
  place: DrawingPlace,
  wrap: TextWrap,
  at: { readonly x: number; readonly y: number },
): WordCommand =>
  drawingCommand(
    place,
    (drawing, edit) => {
      const before = turnReserve(drawing);
      if (wrap === 'inline') {
        if (isFloating(drawing)) putInLine(drawing);
        settleTurnReserve(drawing, before);
        return;
      }
      const position = isFloating(drawing) ? drawing.position : float(drawing, edit, at);
      const prefix = tagPrefix(position);
      const old = elements(position).find(each => /^wrap[A-Z]/.test(localName(each)));
      const hasSides = wrap !== 'topAndBottom' && wrapNames[wrap] !== 'wrapNone';
      const sides: Record<string, string> = hasSides ? { wrapText: 'bothSides' } : {};
      const outlines = wrap === 'tight' || wrap === 'through' ? [wrapOutline(drawing, prefix)] : [];
      const made = create(`${prefix}${wrapNames[wrap]}`, sides, outlines);
      const after = ['effectExtent', 'extent'].map(name => first(position, name)).find(each => each)!;
      if (old) position.children.splice(position.children.indexOf(old), 1, made);
      else position.children.splice(position.children.indexOf(after) + 1, 0, made);
      setAttribute(position, 'behindDoc', wrap === 'behind' ? '1' : '0');
      const depth = numberOf(position, 'relativeHeight');
      setVmlStyle(drawing.vml, { 'z-index': String(wrap === 'behind' ? -depth : depth) });
      settleTurnReserve(drawing, before);
    },
    ({ shape }) => wrapOlder(shape, wrap, at),
  );

/** Renames the element and keeps the namespaces that its tag declares. */
function renamed(node: LosslessNode, name: string): void {
  const to = tagPrefix(node) + name;
  node.open = `<${to}${node.open.slice(node.name.length + 1)}`;
  node.close = `</${to}>`;
  node.name = to;
}

function float(
  { position }: Drawing,
  edit: WordEdit,
  at: { readonly x: number; readonly y: number },
): LosslessNode {
  renamed(position, 'anchor');
  const prefix = tagPrefix(position);
  const says = {
    distT: 0,
    distB: 0,
    distL: 114300,
    distR: 114300,
    simplePos: 0,
    relativeHeight: highestLayer(edit.document.tree) + 1,
    behindDoc: 0,
    locked: 0,
    layoutInCell: 1,
    allowOverlap: 1,
  };
  for (const [name, value] of Object.entries(says)) setAttribute(position, name, String(value));
  const offset = (name: string, relativeFrom: string, points: number) =>
    create(`${prefix}${name}`, { relativeFrom }, [create(`${prefix}posOffset`, {}, [String(emu(points))])]);
  position.children.unshift(
    create(`${prefix}simplePos`, { x: 0, y: 0 }),
    offset('positionH', 'column', at.x),
    offset('positionV', 'paragraph', at.y),
  );
  return position;
}

const LOOSE = /^(?:simplePos|positionH|positionV|wrap[A-Z]\w*|sizeRel[HV]|AlternateContent)$/;

function putInLine({ position, vml }: Drawing): void {
  renamed(position, 'inline');
  for (const name of ['simplePos', 'relativeHeight', 'behindDoc', 'locked', 'layoutInCell', 'allowOverlap'])
    removeAttribute(position, name);
  for (const name of ['distT', 'distB', 'distL', 'distR']) setAttribute(position, name, '0');
  position.children = position.children.filter(
    each => typeof each === 'string' || !LOOSE.test(localName(each)),
  );
  if (vml) putVmlInLine(vml);
}

/** The numbers of all floating drawings in the stack, of those in the older markup too. */
const layersIn = (tree: LosslessNode): readonly number[] => [
  ...walkShared(tree, 'anchor').map(each => numberOf(each, 'relativeHeight')),
  ...walkShared(tree, 'pict').flatMap(each => elements(each).map(olderLayer).filter(Boolean)),
];

/** Word gives its first drawing the number after this one. */
const lowestNewLayer = 251658239;

/** The uppermost drawing's number. */
export const highestLayer = (tree: LosslessNode): number => Math.max(lowestNewLayer, ...layersIn(tree));

/** In front of all other drawings or behind them, or past the next one on that side. */
export const stackDrawing = (
  place: DrawingPlace,
  to: 'front' | 'forward' | 'backward' | 'back',
): WordCommand =>
  drawingCommand(
    place,
    (drawing, edit) => {
      if (!isFloating(drawing)) return;
      const { tree } = edit.document;
      if (to === 'forward' || to === 'backward') {
        setLayer(drawing, layerBeside(drawing, edit, to === 'forward' ? 1 : -1));
        return;
      }
      setLayer(
        drawing,
        to === 'front' ? highestLayer(tree) + 1 : Math.max(0, Math.min(...layersIn(tree)) - 1),
      );
    },
    ({ shape }, edit) =>
      stackOlder(shape, to === 'front' || to === 'forward' ? 'front' : 'back', layersIn(edit.document.tree)),
  );

const layerOf = ({ position }: Drawing) => numberOf(position, 'relativeHeight');
const liesBehindText = ({ position }: Drawing) => numberOf(position, 'behindDoc') === 1;

export function setLayer(drawing: Drawing, layer: number): void {
  setAttribute(drawing.position, 'relativeHeight', String(layer));
  setVmlStyle(drawing.vml, { 'z-index': String(liesBehindText(drawing) ? -layer : layer) });
}

/** Has that many numbers right in front of a drawing be free. */
export function makeRoom(drawing: Drawing, edit: WordEdit, count: number): void {
  const own = layerOf(drawing);
  const isInFront = (each: Drawing) =>
    isFloating(each) && liesBehindText(each) === liesBehindText(drawing) && layerOf(each) > own;
  const { paragraphs } = edit.document;
  const holders = paragraphs.flatMap(({ node }, index) => {
    const layers = [...drawingsIn(node)].filter(isInFront).map(layerOf);
    return layers.length > 0 ? [{ index, lowest: Math.min(...layers) }] : [];
  });
  if (holders.every(({ lowest }) => lowest > own + count)) return;
  for (const { index } of holders)
    for (const other of drawingsIn(edit.paragraph(index)))
      if (isInFront(other)) setLayer(other, layerOf(other) + count);
}

/** A free number just past the next drawing; those further on make room where there is none. */
function layerBeside(drawing: Drawing, edit: WordEdit, by: 1 | -1): number {
  const own = layerOf(drawing);
  const { paragraphs } = edit.document;
  const holders = paragraphs.flatMap(({ node }, index) => {
    const others = [...drawingsIn(node)].filter(
      each => isFloating(each) && liesBehindText(each) === liesBehindText(drawing),
    );
    return others.map(other => ({ index, layer: layerOf(other) }));
  });
  const beyond = holders.filter(({ layer }) => (layer - own) * by > 0);
  if (beyond.length === 0) return own;
  const next = beyond.reduce((near, each) => ((each.layer - near.layer) * by < 0 ? each : near)).layer;
  // Going back, the number of the next one is taken, and it moves up with all in front of it.
  const free = by > 0 ? next + 1 : next;
  if (!holders.some(({ layer }) => layer === free)) return free;
  const inWay = new Set(holders.filter(({ layer }) => layer >= free).map(({ index }) => index));
  for (const index of inWay)
    for (const other of drawingsIn(edit.paragraph(index)))
      if (isFloating(other) && layerOf(other) >= free && layerOf(other) !== own)
        setLayer(other, layerOf(other) + 1);
  return free;
}
