// The conditional formats of a sheet as a list for people: what each tests, where, and how it looks.

import { rangeText } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { rawChild, rawChildren, rawText, xsdBoolean } from '#xlsx/raw-xml/element.ts';
import { sheetMarkup } from '#xlsx/raw-xml/sheet-markup.ts';
import { type DifferentialFormat, differentialFormats } from '#xlsx/read/differential-formats.ts';
import { priorityOf, rangesOf, storedRules } from './stored-rules.ts';

/**
 * All fields but `format` are filled for rules of any type: what a rule doesn't store is an empty
 * text or a default, so `type` decides which of them mean something.
 */
export interface ListedRule {
  /** By which commands name it. */
  readonly index: number;
  readonly ranges: string;
  /**
   * Where this rule holds, those after it no longer apply.
   */
  readonly stops: boolean;
  /** As stored, such as "cellIs". */
  readonly type: string;
  readonly operator: string;
  readonly formulas: readonly string[];
  readonly text: string;
  readonly period: string;
  /**
   * With `percent` this is a share of the cells, otherwise a number of them.
   */
  readonly rank: number;
  readonly percent: boolean;
  readonly bottom: boolean;
  readonly above: boolean;
  /**
   * Missing when the rule refers to none of the workbook's differential formats.
   */
  readonly format?: DifferentialFormat;
}

/** The one that counts first comes first. */
export function listedRules(book: Workbook, sheet: Sheet): readonly ListedRule[] {
  const source = book.package;
  if (!source.has(sheet.part)) return [];
  const rules = storedRules(sheetMarkup(source.partPeekBytes(sheet.part)).root);
  const formats = differentialFormats(book);
  // The index is taken before sorting, so it is the place in `storedRules` and doesn't change with
  // the priorities. Rules of equal priority stay in stored order, as the sort is stable.
  return rules
    .map((entry, index) => ({ entry, index }))
    .sort((one, other) => priorityOf(one.entry) - priorityOf(other.entry))
    .map(({ entry, index }) => {
      const { rule, isExtension } = entry;
      const { attrs } = rule;
      const flag = (name: string, fallback: boolean) => xsdBoolean(attrs.get(name), fallback);
      // Without a `dxfId` this looks up -1, which no array element has, and gives undefined.
      const format = formats[Number(attrs.get('dxfId') ?? -1)];
      // Extension rules keep their formulas in `f` elements, the others in `formula`. A missing
      // `aboveAverage` counts as true.
      return {
        index,
        ranges: rangesOf(entry).map(rangeText).join(' '),
        stops: flag('stopIfTrue', false),
        type: attrs.get('type') ?? '',
        operator: attrs.get('operator') ?? '',
        formulas: rawChildren(rule, isExtension ? 'f' : 'formula').map(rawText),
        text: attrs.get('text') ?? rawText(rawChild(rule, 'text')),
        period: attrs.get('timePeriod') ?? '',
        rank: Number(attrs.get('rank') ?? 10),
        percent: flag('percent', false),
        bottom: flag('bottom', false),
        above: flag('aboveAverage', true),
        ...(format && { format }),
      };
    });
}
