// What PivotTables know of their source: the fields with their items, and the records.

import { joinedBytes } from '#core/bytes/spliced-bytes.ts';
import { remembered } from '#core/lists/remembered.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import {
  attr,
  attrIfAny,
  booleanAttr,
  child,
  childElements,
  children,
  numberAttr,
  type XmlNode,
} from '#core/xml/node.ts';
import type { DateSystem } from '#formats/dates/serials.ts';
import { decodeXstring } from '#xlsx/read/cells/shared-strings.ts';
import { type CalculatedItem, readCalculatedItems } from './calculated-items.ts';
import { type FieldGroup, readGroup } from './groups.ts';
import { type PivotRecords, readRecords } from './records.ts';
import { type PivotValue, valueOfNode } from './values.ts';

export interface CacheField {
  readonly name: string;
  readonly numberFormat: number;
  readonly items: readonly PivotValue[];
  /** Some of its values are texts. */
  readonly hasText: boolean;
  /** It has a column in the records. */
  readonly isStored: boolean;
  /** Of a field that is calculated from others. */
  readonly formula: string | undefined;
  readonly group: FieldGroup | undefined;
}

/** Cells of a sheet, a table by its name, or nothing that this workbook holds. */
export type PivotSource =
  { readonly sheet: string; readonly ref: string } | { readonly name: string } | undefined;

export interface PivotCache {
  readonly part: string;
  readonly fields: readonly CacheField[];
  readonly source: PivotSource;
  /** Its source is cells of another workbook: only the data that is here can be shown. */
  readonly isFromElsewhere: boolean;
  readonly calculatedItems: readonly CalculatedItem[];
}

export const readCache = (source: OfficePackage, part: string, system: DateSystem): PivotCache =>
  cacheIn(source.xml(part), part, system);

const cacheIn = remembered(
  (root: XmlNode, part: string, system: DateSystem): PivotCache => ({
    part,
    fields: children(child(root, 'cacheFields'), 'cacheField').map(each => readField(each, system)),
    source: sourceOf(root),
    isFromElsewhere: isLinked(worksheetSource(root)),
    calculatedItems: readCalculatedItems(root),
  }),
);

function readField(node: XmlNode, system: DateSystem): CacheField {
  const formula = attrIfAny(node, 'formula');
  const shared = child(node, 'sharedItems');
  const says = (name: string) => booleanAttr(shared, name) ?? true;
  return {
    name: decodeXstring(attr(node, 'name')),
    numberFormat: numberAttr(node, 'numFmtId', 0),
    items: childElements(shared).map(each => {
      const item = valueOfNode(each, system);
      return item.kind === 's' ? { ...item, value: decodeXstring(String(item.value)) } : item;
    }),
    hasText: formula === undefined && says('containsSemiMixedTypes') && says('containsString'),
    isStored: (booleanAttr(node, 'databaseField') ?? true) && formula === undefined,
    formula,
    group: readGroup(node, system),
  };
}

const worksheetSource = (root: XmlNode) => child(child(root, 'cacheSource'), 'worksheetSource');

/** An area of another workbook is named by a link. */
const isLinked = (node: XmlNode | undefined): boolean =>
  Object.keys(node?.attributes ?? {}).some(name => name === 'id' || name.endsWith(':id'));

function sourceOf(root: XmlNode): PivotSource {
  const node = worksheetSource(root);
  if (!node || isLinked(node)) return undefined;
  const [name, sheet, ref] = ['name', 'sheet', 'ref'].map(each => attrIfAny(node, each));
  if (name !== undefined) return { name };
  return sheet !== undefined && ref !== undefined ? { sheet, ref } : undefined;
}

const recordsIn = remembered((_version: object, source: OfficePackage, part: string, system: DateSystem) =>
  readRecords(joinedBytes(source.partPeekBytes(part)), system),
);

/** Nothing for a cache that was saved without its records. */
export function cacheRecords(
  source: OfficePackage,
  cache: string,
  system: DateSystem,
): PivotRecords | undefined {
  const part = source.related(cache, 'pivotCacheRecords');
  const version = part && source.has(part) ? source.partVersion(part) : undefined;
  return part === undefined || version === undefined ? undefined : recordsIn(version, source, part, system);
}
