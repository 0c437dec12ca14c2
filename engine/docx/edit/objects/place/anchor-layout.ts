// What a floating drawing says of its place beside the text: what it may overlap, and how near text comes.
import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { elements } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import {
  type DrawingPlace,
  drawingCommand,
  findDrawing,
  isFloating,
  renewableModel,
} from '#docx/edit/objects/find-drawing.ts';
import { emu } from '#docx/edit/objects/namespaces.ts';
import { numberOf } from '#docx/edit/objects/stored-numbers.ts';
import { setVmlStyle, vmlPoints } from '#docx/edit/objects/vml-style.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { DrawingImage, DrawingTextBox } from '#docx/model/drawing.ts';
import type { Margins } from '#docx/model/table.ts';
import { emuPerPoint } from '#types/units.ts';
import { positionOf, setPosition } from './positions.ts';

/**
 * Reads how a floating drawing is anchored beside the text, and writes changes of that back.
 * Reading takes the shape's model where the drawing has only older markup, and otherwise the
 * attributes and children of its position element, with EMU turned into points. A change has the
 * same form with its parts optional, and what is left out stays as stored. Flags, distances and
 * positions are also written to the drawing's VML version where it has one.
 */
export interface AnchorLayout {
  /** Stays with its paragraph when it is moved. */
  readonly lockAnchor: boolean;
  readonly allowOverlap: boolean;
  /**
   * Whether a drawing anchored in a table cell is placed from that cell.
   */
  readonly layoutInCell: boolean;
  /** The sides that text runs along: `bothSides`, `left`, `right`, `largest`; nothing where it runs on none. */
  readonly sides?: string;
  /** How far text keeps away, in points. */
  readonly distance: Margins;
  /**
   * Read from and written to `positionH`; `down` is the same for `positionV`.
   */
  readonly across: AnchorPosition;
  readonly down: AnchorPosition;
}

/** An offset in points, or an alignment such as `center` or `inside`, from the page, a margin, a paragraph … */
export interface AnchorPosition {
  readonly from: string;
  readonly at: number | string;
}

/**
 * Keys are the names in AnchorLayout, values the attributes that store them, so reading and
 * writing share one table.
 */
const flags = { lockAnchor: 'locked', allowOverlap: 'allowOverlap', layoutInCell: 'layoutInCell' } as const;
const distances = { top: 'distT', right: 'distR', bottom: 'distB', left: 'distL' } as const;

/**
 * A missing attribute counts as off.
 */
const isOn = (node: LosslessNode, name: string) => /^(?:1|true)$/.test(attribute(node, name) ?? '');

/**
 * The capital after `wrap` lets names such as wrapSquare or wrapNone match whatever their prefix;
 * the first one counts.
 */
const wrapOf = (position: LosslessNode) =>
  elements(position).find(each => /^wrap[A-Z]/.test(localName(each)));

/** Nothing for a drawing in the line, and for what stays in the older markup. */
export function anchorLayout(document: WordEditingDocument, place: DrawingPlace): AnchorLayout | undefined {
  const older = renewableModel(document, place);
  if (older) return olderLayout(older);
  const drawing = findDrawing(document.paragraph(place.paragraph)!.node, { id: place.id });
  if (!drawing || !isFloating(drawing)) return undefined;
  const { position } = drawing;
  const wrap = wrapOf(position);
  const sides = attribute(wrap, 'wrapText');
  // With 12700 EMU to the point, a stored 114300 reads as 9.
  const distance = (side: keyof Margins) => numberOf(position, distances[side]) / emuPerPoint;
  return {
    lockAnchor: isOn(position, flags.lockAnchor),
    allowOverlap: isOn(position, flags.allowOverlap),
    layoutInCell: isOn(position, flags.layoutInCell),
    ...(sides && { sides }),
    distance: {
      top: distance('top'),
      right: distance('right'),
      bottom: distance('bottom'),
      left: distance('left'),
    },
    across: positionOf(position, 'positionH'),
    down: positionOf(position, 'positionV'),
  };
}

function olderLayout(shape: DrawingImage | DrawingTextBox): AnchorLayout | undefined {
  // Pictures tell by a flag that they stand in the line, text boxes by having an `inlineId`.
  if ('inline' in shape ? shape.inline : shape.inlineId !== undefined) return undefined;
  const { wrap = 'none', wrapText = 'bothSides', wrapDistance } = shape;
  // Overlap and layout in cells count as on unless the model says false, and sides without a
  // distance stay 0.
  return {
    lockAnchor: false,
    allowOverlap: shape.allowOverlap !== false,
    layoutInCell: shape.layoutInCell !== false,
    ...(/^(?:square|tight|through)$/.test(wrap) && { sides: wrapText }),
    distance: { top: 0, right: 0, bottom: 0, left: 0, ...wrapDistance },
    across: { from: shape.horizontalFrom, at: shape.horizontalAlign ?? shape.x },
    down: { from: shape.verticalFrom, at: shape.verticalAlign ?? shape.y },
  };
}

/**
 * Distances are partial on their own, so { distance: { left: 9 } } changes the left side alone.
 */
export type AnchorChange = Partial<Omit<AnchorLayout, 'distance'>> & { readonly distance?: Partial<Margins> };

export const changeAnchor = (place: DrawingPlace, change: AnchorChange): WordCommand =>
  drawingCommand(place, drawing => {
    if (!isFloating(drawing)) return;
    const { position, vml } = drawing;
    // False is written as 0, while undefined leaves the attribute alone.
    for (const name of Object.keys(flags) as (keyof typeof flags)[]) {
      const on = change[name];
      if (on !== undefined) setAttribute(position, flags[name], on ? '1' : '0');
    }
    const wrap = wrapOf(position);
    // Only a wrap that already names its sides gets new ones, so wrapNone or wrapTopAndBottom
    // gains no attribute that doesn't belong there.
    if (change.sides && wrap && attribute(wrap, 'wrapText') !== undefined)
      setAttribute(wrap, 'wrapText', change.sides);
    if (change.across) setPosition(drawing, 'positionH', change.across.from, change.across.at);
    if (change.down) setPosition(drawing, 'positionV', change.down.from, change.down.at);
    // A left distance of 9 points becomes distL 114300 and the VML style mso-wrap-distance-left.
    for (const [side, points] of Object.entries(change.distance ?? {})) {
      setAttribute(position, distances[side as keyof Margins], String(emu(points)));
      setVmlStyle(vml, { [`mso-wrap-distance-${side}`]: vmlPoints(points) });
    }
    if (vml) setOlderFlags(vml, change);
  });

/** The older markup says only what is unusual. */
function setOlderFlags(vml: LosslessNode, { lockAnchor, allowOverlap, layoutInCell }: AnchorChange): void {
  if (lockAnchor !== undefined) {
    // The lock is a child element here, so an earlier one is dropped first; locking twice still
    // leaves one.
    const kept = vml.children.filter(each => typeof each === 'string' || !hasLocalName(each, 'anchorlock'));
    // It declares its own namespace, so the prefix needs no declaration further up.
    const lock = create('w10:anchorlock', { 'xmlns:w10': 'urn:schemas-microsoft-com:office:word' });
    opened(vml).children = lockAnchor ? [...kept, lock] : kept;
  }
  for (const [name, on] of [
    ['o:allowoverlap', allowOverlap],
    ['o:allowincell', layoutInCell],
  ] as const) {
    // Without this, a flag that isn't part of the change would be written as off.
    if (on === undefined) continue;
    if (on) removeAttribute(vml, name);
    else setAttribute(vml, name, 'f');
  }
}
