// The drawing in which objects from elsewhere are packed.
import type { Bindings } from '#core/lossless/namespaces.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import { escapeXml } from '#core/xml/entities.ts';

export const drawingType = 'application/vnd.openxmlformats-officedocument.drawing+xml';

const own = {
  xdr: 'http://schemas.openxmlformats.org/drawingml/2006/spreadsheetDrawing',
  a: 'http://schemas.openxmlformats.org/drawingml/2006/main',
  r: 'http://schemas.openxmlformats.org/officeDocument/2006/relationships',
};

const corner = (name: string) =>
  `<xdr:${name}><xdr:col>0</xdr:col><xdr:colOff>0</xdr:colOff><xdr:row>0</xdr:row><xdr:rowOff>0</xdr:rowOff></xdr:${name}>`;

/** Its place is written when it is pasted. */
export const anchorMarkup = (object: string): string =>
  `<xdr:twoCellAnchor>${corner('from')}${corner('to')}${object}<xdr:clientData/></xdr:twoCellAnchor>`;

/** `bindings` are the prefixes that the objects bring along. */
export function drawingAround(anchors: readonly string[], bindings: Bindings): LosslessNode {
  const spaces = Object.entries({ ...own, ...bindings, xdr: own.xdr }).map(
    ([prefix, address]) => ` xmlns${prefix && `:${prefix}`}="${escapeXml(address)}"`,
  );
  return parseLossless(`<xdr:wsDr${spaces.join('')}>${anchors.join('')}</xdr:wsDr>`);
}
