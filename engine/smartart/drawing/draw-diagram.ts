// Draws a diagram from its stored parts, for files that were saved without a drawing of it.
import { attr, type XmlNode } from '#core/xml/node.ts';
import { type PresentationNode, walkLayout, withDescendants } from '#smartart/definition/walk.ts';
import { element } from '#smartart/model/element.ts';
import { type TextWidths, usualWidths } from '#smartart/model/letter-widths.ts';
import { readModel } from '#smartart/model/read-model.ts';
import { connectorsOf } from '#smartart/placement/connectors.ts';
import { ConstraintValues } from '#smartart/placement/constraints.ts';
import type { Pass } from '#smartart/placement/pass.ts';
import { place } from '#smartart/placement/place-diagram.ts';
import { fittingFonts } from '#smartart/text-fit/font-sizes.ts';
import { heightOfText, marginsOf, ownSizeOf, shapeParagraphs } from '#smartart/text-fit/shape-text.ts';
import { emuPerMillimeter } from '#types/units.ts';
import type { DiagramParts } from './diagram-parts.ts';
import { looksOf } from './look.ts';
import { textBoxOf, writeShapes } from './write-shapes.ts';

const largestFont = 65;

/**
 * The `spTree` of a drawing that fills a frame of that size in EMU, as files store it. Nothing for a diagram that
 * can't be laid out: one without items or a definition, or one that has no end. Pictures in it are named as the data names
 * them.
 */
export function drawDiagram(
  parts: DiagramParts,
  frame: { readonly width: number; readonly height: number },
): XmlNode | undefined {
  if (!(frame.width > 0 && frame.height > 0)) return undefined;
  try {
    const model = readModel(parts.data);
    const root = model && walkLayout(parts.layout, model);
    return root && element('spTree', {}, drawnShapes(root, parts, frame));
  } catch (error) {
    if (error instanceof RangeError) return undefined;
    throw error;
  }
}

function drawnShapes(
  root: PresentationNode,
  { widthOf = usualWidths, ...looks }: DiagramParts,
  frame: { readonly width: number; readonly height: number },
): XmlNode[] {
  const room = { x: 0, y: 0, w: frame.width / emuPerMillimeter, h: frame.height / emuPerMillimeter };
  const pass = fittingPass(root, font => layOut(root, room, font, widthOf));
  return writeShapes(root, {
    placed: pass.placed,
    connectors: connectorsOf(root, pass),
    fonts: fittingFonts(root, pass, textBoxOf),
    margins: (node, font) => marginsOf(node, font, type => pass.values.get(node, type)),
    looks: looksOf(looks, root),
  });
}

/** Some layouts measure shapes by their text: there the largest text counts at which all shapes fit. */
function fittingPass(root: PresentationNode, attempt: (font: number) => Pass): Pass {
  const whole = attempt(largestFont);
  if (!isMeasuredByText(root)) return whole;
  const fits = (pass: Pass) => {
    if (pass.overflow > 1.001) return false;
    const fonts = fittingFonts(root, pass, textBoxOf);
    return [...fonts].every(
      ([node, font]) =>
        ownSizeOf(node) !== undefined || font >= Math.floor(pass.values.get(node, 'primFontSz') ?? 0),
    );
  };
  let [low, high] = [5, largestFont];
  while (low < high) {
    const middle = Math.ceil((low + high) / 2);
    if (fits(attempt(middle))) low = middle;
    else high = middle - 1;
  }
  return attempt(low);
}

const lengths = new Set(['w', 'h', 'l', 't', 'r', 'b', 'sp', 'sibSp']);

function isMeasuredByText(root: PresentationNode): boolean {
  return [...withDescendants(root)].some(node =>
    node.constraints.some(
      each => lengths.has(attr(each, 'type')) && attr(each, 'refType').endsWith('FontSz'),
    ),
  );
}

/** Places all shapes. Constraints refer ahead, so the third time all of them are known. */
function layOut(
  root: PresentationNode,
  room: { x: number; y: number; w: number; h: number },
  font: number,
  widthOf: TextWidths,
): Pass {
  const values = new ConstraintValues(font);
  const textHeight = (node: PresentationNode, width: number, asked?: number) => {
    const usual = asked ?? values.get(node, 'primFontSz') ?? values.get(node, 'secFontSz') ?? font;
    const size = ownSizeOf(node) ?? usual;
    const margins = marginsOf(node, size, type => values.get(node, type));
    let whole = width;
    // Round corners and the like leave less room the smaller a shape is.
    for (let round = 0; round < 3; round++) {
      const inside = textBoxOf(node, { x: 0, y: 0, w: width, h: whole });
      const points = (inside.w * 72) / 25.4 - margins.l - margins.r;
      const height = heightOfText(shapeParagraphs(node), size, points, widthOf);
      // A word that is longer than its shape calls for smaller text.
      if (height === undefined && asked === undefined) pass.overflow = Math.max(pass.overflow, 2);
      whole = (((height ?? 0) + margins.t + margins.b) * 25.4) / 72 + whole - inside.h;
    }
    return whole;
  };
  const pass: Pass = {
    values,
    placed: new Map(),
    elbows: new Map(),
    frame: room,
    place: (node, box) => place(node, box, pass),
    isMeasuredByText: isMeasuredByText(root),
    widthOf,
    textHeight,
    overflow: 1,
  };
  for (let round = 0; round < 3; round++) {
    values.startAgain();
    pass.placed.clear();
    pass.overflow = 1;
    place(root, room, pass);
  }
  return pass;
}
