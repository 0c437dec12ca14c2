// Drop caps and text frames: paragraphs that stand outside the text flow.
import { attr, attrIfAny, child, numberAttr, type XmlNode } from '#core/xml/node.ts';
import type { DropCap, TextFrame } from '#docx/model/paragraph.ts';
import { twips } from '#docx/read/markup.ts';

/** The frame in force: the paragraph's own, even when it only takes a style's drop cap away, else its style's. */
const frameOf = (props: XmlNode | undefined, styleFrame: XmlNode | undefined) =>
  child(props, 'framePr') ?? styleFrame;

/** The paragraph's drop cap, if it is one. */
export function parseDropCap(
  props: XmlNode | undefined,
  styleFrame: XmlNode | undefined,
): DropCap | undefined {
  const frame = frameOf(props, styleFrame);
  const mode = attr(frame, 'dropCap');
  if (mode !== 'drop' && mode !== 'margin') return undefined;
  return {
    mode,
    lines: Math.max(1, Math.floor(numberAttr(frame, 'lines', 1) + 0.5)),
    hSpace: Math.max(0, numberAttr(frame, 'hSpace', 0)) / 20,
  };
}

/** A frame in line with the text and without a size takes a paragraph out of its style's frame. */
const freesFromFrame = (frame: XmlNode): boolean =>
  attr(frame, 'yAlign') === 'inline' && !attrIfAny(frame, 'w') && !attrIfAny(frame, 'h');

const withAttributes = (own: XmlNode, style: XmlNode): XmlNode => ({
  ...own,
  attributes: { ...style.attributes, ...own.attributes },
});

/** The paragraph's frame on the page, if it stands in one that is no drop cap. */
export function parseTextFrame(
  props: XmlNode | undefined,
  styleFrame: XmlNode | undefined,
): TextFrame | undefined {
  const own = child(props, 'framePr');
  if (parseDropCap(props, styleFrame) || (own && freesFromFrame(own))) return undefined;
  // What a paragraph's frame doesn't say, its style's does.
  const frame = own && styleFrame ? withAttributes(own, styleFrame) : (own ?? styleFrame);
  if (frame === undefined) return undefined;
  const xAlign = attr(frame, 'xAlign');
  const yAlign = attr(frame, 'yAlign');
  const width = twips(frame, 'w');
  const height = twips(frame, 'h');
  const rule = attr(frame, 'hRule');
  const wrap = attrIfAny(frame, 'wrap');
  const sized = width !== undefined || height !== undefined;
  const placed = ['x', 'y', 'hAnchor', 'vAnchor', 'xAlign', 'yAlign'].some(name => attrIfAny(frame, name));
  if (!sized && !placed && !wrap) return undefined;
  const isPlaced = yAlign !== '' || attrIfAny(frame, 'y') !== undefined;
  return {
    hAnchor: attr(frame, 'hAnchor', 'text'),
    vAnchor: attr(frame, 'vAnchor', isPlaced ? 'margin' : 'text'),
    x: twips(frame, 'x') ?? 0,
    y: twips(frame, 'y') ?? 0,
    ...(xAlign && { xAlign }),
    ...(yAlign && { yAlign }),
    ...(width && { width }),
    ...(height && {
      height,
      heightRule: rule === 'exact' || rule === 'auto' ? rule : ('atLeast' as const),
    }),
    hSpace: twips(frame, 'hSpace') ?? 0,
    vSpace: twips(frame, 'vSpace') ?? 0,
    ...(wrap && { wrap }),
  };
}
