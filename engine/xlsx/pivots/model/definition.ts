// A PivotTable as it is stored: which fields stand where, and how it is laid out.
import { remembered } from '#core/lists/remembered.ts';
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
import type { Range } from '#xlsx/model/address.ts';
import { decodeXstring } from '#xlsx/read/cells/shared-strings.ts';
import { rangesIn } from '#xlsx/read/ranges.ts';
import { type ConditionFilter, readConditionFilter, readTopFilter, type TopFilter } from './filters.ts';

/** Stands among the fields of an axis for the values, where there are several. */
export const valuesField = -2;

/** Names the values where areas of the report are told by fields and items. */
export const valuesReference = 4_294_967_294;

/**
 * `readValue` compares the stored `subtotal` with these names, so they must match the file's
 * spelling exactly.
 */
export const summaryKinds = [
  'sum',
  'count',
  'average',
  'max',
  'min',
  'product',
  'countNums',
  'stdDev',
  'stdDevp',
  'var',
  'varp',
] as const;
export type SummaryKind = (typeof summaryKinds)[number];

/**
 * An entry with a type other than "data" has no index but still takes up a place, so places and
 * cache indexes must not be mixed up.
 */
export interface FieldItem {
  /** The cache's item; nothing for an entry that stands for a subtotal. */
  readonly index: number | undefined;
  readonly isHidden: boolean;
  /**
   * Stored the other way round, as `sd`; an item without that attribute is open.
   */
  readonly isCollapsed: boolean;
  readonly caption: string | undefined;
}

export interface PivotField {
  /**
   * Nothing for a field that stands on none of the three, even if it is summed up as a value.
   */
  readonly axis: 'row' | 'column' | 'page' | undefined;
  readonly caption: string | undefined;
  /**
   * The position in this list is the "place" by which page fields and the report's trees name an
   * item.
   */
  readonly items: readonly FieldItem[];
  readonly numberFormat: number | undefined;
  readonly isCompact: boolean;
  /**
   * A compact field shares its column with the next one only if this is set as well.
   */
  readonly isOutline: boolean;
  /** What is calculated of each item; "default" is what the values are summed up by. */
  readonly subtotals: readonly ('default' | SummaryKind)[];
  readonly subtotalsOnTop: boolean;
  readonly hasBlankRows: boolean;
  readonly repeatsLabels: boolean;
  /** Items show that no record has. */
  readonly showsAll: boolean;
  /**
   * Nothing for any other stored sort type, so the items keep the order in which they are listed
   * unless something else sorts them.
   */
  readonly sorting: 'ascending' | 'descending' | undefined;
  /** The value field by which items are sorted. */
  readonly sortedBy: number | undefined;
}

export interface ValueField {
  readonly field: number;
  readonly name: string;
  readonly summary: SummaryKind;
  /**
   * The extension's `pivotShowAs` goes before the older `showDataAs`; "normal" stands where
   * neither is given.
   */
  readonly showAs: string;
  /**
   * -1 where the file names none.
   */
  readonly baseField: number;
  readonly baseItem: number;
  readonly numberFormat: number | undefined;
}

export interface PageField {
  readonly field: number;
  /** The only item that counts; nothing for all that aren't hidden. */
  readonly item: number | undefined;
}

export interface PivotDefinition {
  readonly name: string;
  /**
   * Leaves out the page fields; `wholeArea` adds them.
   */
  readonly range: Range;
  readonly fields: readonly PivotField[];
  /**
   * Numbers of fields from the outermost inwards; `valuesField` may stand among them and has no
   * entry in `fields`, so check for it before looking one up.
   */
  readonly rows: readonly number[];
  readonly columns: readonly number[];
  readonly pages: readonly PageField[];
  readonly values: readonly ValueField[];
  readonly hasRowTotals: boolean;
  readonly hasColumnTotals: boolean;
  readonly isCompact: boolean;
  /** How many steps each level is indented. */
  readonly indent: number;
  readonly hidesValuesRow: boolean;
  readonly repeatsLabels: boolean;
  readonly showsHeaders: boolean;
  /** Labels of outer items reach over what lies in them. */
  readonly mergesLabels: boolean;
  readonly grandTotalCaption: string | undefined;
  readonly rowHeaderCaption: string | undefined;
  readonly columnHeaderCaption: string | undefined;
  readonly dataCaption: string;
  /**
   * "0" if the file turns `showMissing` off, and nothing if it is on without a text of its own.
   */
  readonly missingCaption: string | undefined;
  /**
   * Set only if the file turns `showError` on.
   */
  readonly errorCaption: string | undefined;
  /** How many page fields stand in a line before the next begins; 0 for all. */
  readonly pageWrap: number;
  readonly pagesGoOver: boolean;
  readonly topFilters: readonly TopFilter[];
  readonly conditionFilters: readonly ConditionFilter[];
  /** The types of filters that can't be followed. */
  readonly unknownFilters: readonly string[];
  readonly style: PivotLook;
}

export interface PivotLook {
  readonly name: string;
  readonly rowHeaders: boolean;
  readonly columnHeaders: boolean;
  readonly rowStripes: boolean;
  readonly columnStripes: boolean;
}

/** A report with the page fields above it. */
export function wholeArea({ range, pages, pageWrap }: PivotDefinition): Range {
  if (pages.length === 0) return range;
  // Five page fields with a wrap of 2 take 2 rows and 3 pairs of columns; without a wrap all stand
  // in one pair below each other.
  const rows = pageWrap > 0 ? Math.min(pageWrap, pages.length) : pages.length;
  const pairs = pageWrap > 0 ? Math.ceil(pages.length / pageWrap) : 1;
  // A pair is a label and an item, with an empty column before the next pair. Three pairs are thus
  // 8 columns wide and end at left + 7. A wider report keeps its own right edge.
  const right = Math.max(range.right, range.left + pairs * 3 - 2);
  // One empty row parts the page fields from the report: a report from row 8 with 2 rows of them
  // begins at row 5. The top never goes above row 1.
  return { ...range, top: Math.max(range.top - rows - 1, 1), right };
}

/**
 * Works ahead of the declaration because function declarations are hoisted; as a `const`,
 * `definitionOf` would have to stand above this line.
 */
export const readDefinition = remembered(definitionOf);

function definitionOf(root: XmlNode): PivotDefinition {
  // An attribute that is missing takes the usual value given here, which differs from flag to
  // flag; changing one alters how files that leave it out are read.
  const flag = (name: string, usual: boolean) => booleanAttr(root, name) ?? usual;
  // A field without `x` is field 0, and the -2 of `valuesField` comes through unchanged.
  const axis = (name: string) => children(child(root, name), 'field').map(each => numberAttr(each, 'x', 0));
  // An empty text counts as none, so that a caption is either missing or has something to show.
  const text = (name: string) => attrIfAny(root, name) || undefined;
  // Newer settings lie in an extension; without one, the flags read from it below are false.
  const newer = children(child(root, 'extLst'), 'ext').flatMap(each =>
    children(each, 'pivotTableDefinition'),
  )[0];
  const look = child(root, 'pivotTableStyleInfo');
  const filters = childElements(child(root, 'filters'));
  const lookFlag = (name: string) => booleanAttr(look, name) ?? false;
  return {
    name: attr(root, 'name'),
    range: rangesIn(attr(child(root, 'location'), 'ref'))[0] ?? { top: 1, left: 1, bottom: 1, right: 1 },
    fields: children(child(root, 'pivotFields'), 'pivotField').map(readField),
    rows: axis('rowFields'),
    columns: axis('colFields'),
    pages: children(child(root, 'pageFields'), 'pageField').map(each => ({
      field: numberAttr(each, 'fld', 0),
      item: numberAttr(each, 'item'),
    })),
    values: children(child(root, 'dataFields'), 'dataField').map(readValue),
    hasRowTotals: flag('rowGrandTotals', true),
    hasColumnTotals: flag('colGrandTotals', true),
    isCompact: flag('compact', true),
    indent: numberAttr(root, 'indent', 1) + 1,
    hidesValuesRow: booleanAttr(newer, 'hideValuesRow') ?? false,
    repeatsLabels: booleanAttr(newer, 'fillDownLabelsDefault') ?? false,
    showsHeaders: flag('showHeaders', true),
    mergesLabels: flag('mergeItem', false),
    grandTotalCaption: text('grandTotalCaption'),
    rowHeaderCaption: text('rowHeaderCaption'),
    columnHeaderCaption: text('colHeaderCaption'),
    dataCaption: attr(root, 'dataCaption'),
    missingCaption: flag('showMissing', true) ? text('missingCaption') : '0',
    errorCaption: flag('showError', false) ? attr(root, 'errorCaption') : undefined,
    pageWrap: numberAttr(root, 'pageWrap', 0),
    pagesGoOver: flag('pageOverThenDown', false),
    topFilters: filters.flatMap(each => readTopFilter(each) ?? []),
    conditionFilters: filters.flatMap(each => readConditionFilter(each) ?? []),
    unknownFilters: filters
      .filter(each => !readTopFilter(each) && !readConditionFilter(each))
      .map(each => attr(each, 'type')),
    style: {
      name: attr(look, 'name'),
      rowHeaders: lookFlag('showRowHeaders'),
      columnHeaders: lookFlag('showColHeaders'),
      rowStripes: lookFlag('showRowStripes'),
      columnStripes: lookFlag('showColStripes'),
    },
  };
}

/**
 * Any other text finds nothing here, which leaves the field without an axis.
 */
const axes = { axisRow: 'row', axisCol: 'column', axisPage: 'page' } as const;
/**
 * The two counts are easily swapped: `countASubtotal` counts all that isn't blank, `countSubtotal`
 * only numbers.
 */
const ownSubtotals: Readonly<Record<string, SummaryKind>> = {
  sumSubtotal: 'sum',
  countASubtotal: 'count',
  avgSubtotal: 'average',
  maxSubtotal: 'max',
  minSubtotal: 'min',
  productSubtotal: 'product',
  countSubtotal: 'countNums',
  stdDevSubtotal: 'stdDev',
  stdDevPSubtotal: 'stdDevp',
  varSubtotal: 'var',
  varPSubtotal: 'varp',
};

function readField(node: XmlNode): PivotField {
  const flag = (name: string, usual: boolean) => booleanAttr(node, name) ?? usual;
  // Follows the order of the table above, not of the file: a field with `avgSubtotal` and
  // `sumSubtotal` gets sum, then average. Any kind found here replaces the default subtotal.
  const own = Object.entries(ownSubtotals).flatMap(([name, kind]) => (flag(name, false) ? [kind] : []));
  const newer = children(child(node, 'extLst'), 'ext').flatMap(each => children(each, 'pivotField'))[0];
  const sorting = attr(node, 'sortType');
  // The value field that sorts the items is the `x` of the first reference in the sort's area;
  // without a reference the items aren't sorted by a value.
  const reference = child(child(child(child(node, 'autoSortScope'), 'pivotArea'), 'references'), 'reference');
  return {
    axis: axes[attr(node, 'axis') as keyof typeof axes],
    caption: attrIfAny(node, 'name') === undefined ? undefined : decodeXstring(attr(node, 'name')),
    items: children(child(node, 'items'), 'item').map(item => ({
      index:
        attrIfAny(item, 't') === undefined || attr(item, 't') === 'data'
          ? numberAttr(item, 'x', 0)
          : undefined,
      isHidden: booleanAttr(item, 'h') ?? false,
      isCollapsed: !(booleanAttr(item, 'sd') ?? true),
      caption: attrIfAny(item, 'n'),
    })),
    numberFormat: numberAttr(node, 'numFmtId'),
    isCompact: flag('compact', true),
    isOutline: flag('outline', true),
    subtotals: own.length > 0 ? own : flag('defaultSubtotal', true) ? ['default'] : [],
    subtotalsOnTop: flag('subtotalTop', true),
    hasBlankRows: flag('insertBlankRow', false),
    repeatsLabels: booleanAttr(newer, 'fillDownLabels') ?? false,
    showsAll: flag('showAll', true),
    sorting: sorting === 'ascending' || sorting === 'descending' ? sorting : undefined,
    sortedBy: reference && numberAttr(child(reference, 'x'), 'v', 0),
  };
}

function readValue(node: XmlNode): ValueField {
  const newer = children(child(node, 'extLst'), 'ext').flatMap(each => children(each, 'dataField'))[0];
  // A summary that is missing or unknown is read as a sum.
  return {
    field: numberAttr(node, 'fld', 0),
    name: decodeXstring(attr(node, 'name')),
    summary: summaryKinds.find(kind => kind === attr(node, 'subtotal')) ?? 'sum',
    showAs: attr(newer, 'pivotShowAs') || attr(node, 'showDataAs', 'normal'),
    baseField: numberAttr(node, 'baseField', -1),
    baseItem: numberAttr(node, 'baseItem', 0),
    numberFormat: numberAttr(node, 'numFmtId'),
  };
}

/** Whether the filter by items lets the item through that a field lists at that place. */
export function isItemShown({ fields, pages }: PivotDefinition, field: number, place: number): boolean {
  // A page field with a chosen item lets only that one through and ignores the hidden flags; those
  // decide for all other fields, and for page fields without a choice.
  const only = pages.find(page => page.field === field)?.item;
  return only === undefined ? !fields[field]!.items[place]!.isHidden : only === place;
}

/** Compact fields share their column with the next one, which is indented there. */
export function placesOfFields({ rows, fields, isCompact, indent }: PivotDefinition) {
  // With an indent of 2 and rows A, B, C, of which only A is compact and in outline form, A stands
  // in column 0 without indent, B in column 0 indented by 2, and C in column 1 without indent.
  let [column, steps] = [0, 0];
  return rows.map((_, at) => {
    // Where a field stands depends on the form of the one before it, not on its own.
    const before = rows[at - 1];
    if (before !== undefined) {
      // The entry for the values has no field to ask, so the setting of the whole report decides.
      const sharesColumn =
        before === valuesField ? isCompact : fields[before]!.isCompact && fields[before]!.isOutline;
      if (sharesColumn) steps++;
      else [column, steps] = [column + 1, 0];
    }
    // `indent` was raised by one when read: a stored 1 means 2 per step, so a second step is
    // indented by 4.
    return { column, indent: steps * indent };
  });
}
