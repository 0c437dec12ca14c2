// The drawing in which objects from elsewhere are packed.
import { cloneTree } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { type Bindings, bindingsAt } from '#core/lossless/namespaces.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import { changedPackage } from '#core/package/changed-package.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { relationshipsPart } from '#core/package/relationships.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';
import { escapeXml } from '#core/xml/entities.ts';
import type { Box } from '#types/scene.ts';
import { packObjects } from '#xlsx/edit/objects/copy-objects.ts';

const drawingType = 'application/vnd.openxmlformats-officedocument.drawing+xml';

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

/**
 * Packs anchors as worksheets take them. The drawing is put beside the part that the objects come from, so that its links
 * lead to the same parts.
 */
export function packAnchors(
  source: OfficePackage,
  parts: StagedParts,
  home: string,
  anchors: readonly string[],
  boxes: ReadonlyMap<string, Box>,
): Uint8Array {
  const tree = drawingAround(anchors, bindingsAt(first(parts.read(home))!));
  const drawing = parts.add(`${home.replace(/[^/]*$/, '')}drawing1.xml`, tree, drawingType);
  const links = relationshipsPart(home);
  if (parts.has(links)) parts.take(relationshipsPart(drawing), cloneTree(parts.read(links)));
  return packObjects({ source: changedPackage(source, parts), drawing, boxes });
}

/** `bindings` are the prefixes that the objects bring along. */
function drawingAround(anchors: readonly string[], bindings: Bindings): LosslessNode {
  const spaces = Object.entries({ ...own, ...bindings, xdr: own.xdr }).map(
    ([prefix, address]) => ` xmlns${prefix && `:${prefix}`}="${escapeXml(address)}"`,
  );
  return parseLossless(`<xdr:wsDr${spaces.join('')}>${anchors.join('')}</xdr:wsDr>`);
}
