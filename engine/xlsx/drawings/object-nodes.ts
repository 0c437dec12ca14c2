// The elements of a sheet's objects as its drawing holds them.
import type { OfficePackage } from '#core/package/office-package.ts';
import { childElements, type XmlNode } from '#core/xml/node.ts';
import { anchorContents } from '#objects/placed/placed-drawing.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';

export interface DrawnNodes {
  /** The part of the drawing. */
  readonly part: string;
  /** Back to front, members of groups among them. */
  readonly nodes: readonly XmlNode[];
}

/** Nothing for a sheet without a drawing. */
export function objectNodes(source: OfficePackage, { part }: Pick<Sheet, 'part'>): DrawnNodes | undefined {
  const drawing = source.has(part) ? source.related(part, 'drawing') : undefined;
  if (!drawing || !source.has(drawing)) return undefined;
  const anchors = childElements(source.xml(drawing));
  const nodes = anchors.flatMap(anchor => anchorContents(anchor).slice(0, 1).flatMap(withMembers));
  return { part: drawing, nodes };
}

const withMembers = (object: XmlNode): readonly XmlNode[] =>
  object.name === 'grpSp' ? [object, ...childElements(object).flatMap(withMembers)] : [object];
