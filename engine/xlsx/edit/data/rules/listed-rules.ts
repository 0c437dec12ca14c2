// The conditional formats of a sheet as a list for people: what each tests, where, and how it looks.
import { attribute, booleanAttribute } from '#core/lossless/attributes.ts';
import { elements, first, textContent } from '#core/lossless/find.ts';
import { conditionalRules, type Rule, type Stop } from '#xlsx/conditional/read-rules.ts';
import { sheetMarkup } from '#xlsx/markup/sheet-markup.ts';
import { rangeText } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { type DifferentialFormat, differentialFormats } from '#xlsx/read/styles/differential-formats.ts';
import type { GraphicRule, NewStop } from './new-rule.ts';
import { priorityOf, rangesOf, storedRules } from './stored-rules.ts';

/**
 * One entry for each stored rule. The fields that a rule's type doesn't use still hold their
 * fallbacks, so read them together with `type`.
 */
export interface ListedRule {
  /** By which commands name it. */
  readonly index: number;
  readonly ranges: string;
  readonly stops: boolean;
  /** As stored, such as "cellIs". */
  readonly type: string;
  readonly operator: string;
  readonly formulas: readonly string[];
  readonly text: string;
  readonly period: string;
  /**
   * 10 where the markup names no rank.
   */
  readonly rank: number;
  readonly percent: boolean;
  readonly bottom: boolean;
  readonly above: boolean;
  readonly orEqual: boolean;
  /**
   * 0 stands for the average itself, without a distance from it.
   */
  readonly deviations: number;
  readonly format?: DifferentialFormat;
  /** Marks that grow with the values; nothing where only newer programs know them. */
  readonly graphic?: GraphicRule;
}

/** The one that counts first comes first. */
export function listedRules(book: Workbook, sheet: Sheet): readonly ListedRule[] {
  const source = book.package;
  // A sheet whose part isn't in the package has no markup to read, so its list is empty.
  if (!source.has(sheet.part)) return [];
  const rules = storedRules(sheetMarkup(source.partPeekBytes(sheet.part)).root);
  const formats = differentialFormats(book);
  const read = conditionalRules(book, sheet);
  // The index is taken before sorting, so it stays the place in `storedRules`, by which `ruleAt`
  // finds the rule again. With priorities 3, 1, 2 the list shows the indexes 1, 2, 0.
  return rules
    .map((entry, index) => ({ entry, index }))
    .sort((one, other) => priorityOf(one.entry) - priorityOf(other.entry))
    .map(({ entry, index }) => {
      const { rule, isExtension } = entry;
      const flag = (name: string, fallback: boolean) => booleanAttribute(rule, name) ?? fallback;
      const type = attribute(rule, 'type') ?? '';
      // The other reader shares no index with the stored rules, so type and priority together have
      // to find the counterpart. Where several agree in both, the first one is taken.
      const same = read.find(each => each.type === type && each.priority === priorityOf(entry));
      // A rule without `dxfId` looks up place -1, which holds nothing, and then takes the format
      // that the other reader found.
      const format = formats[Number(attribute(rule, 'dxfId') ?? -1)] ?? same?.format;
      const graphic = isExtension ? undefined : same && graphicOf(same);
      // Rules in the extension keep their formulas in elements of another name.
      const formulas = elements(rule, isExtension ? 'f' : 'formula').map(textContent);
      return {
        index,
        ranges: rangesOf(entry).map(rangeText).join(' '),
        stops: flag('stopIfTrue', false),
        type,
        operator: attribute(rule, 'operator') ?? '',
        formulas,
        text:
          attribute(rule, 'text') || textContent(first(rule, 'text')) || searchedReference(formulas[0] ?? ''),
        period: attribute(rule, 'timePeriod') ?? '',
        rank: Number(attribute(rule, 'rank') ?? 10),
        percent: flag('percent', false),
        bottom: flag('bottom', false),
        above: flag('aboveAverage', true),
        orEqual: flag('equalAverage', false),
        deviations: Number(attribute(rule, 'stdDev') ?? 0),
        ...(format && { format }),
        ...(graphic && { graphic }),
      };
    });
}

/** The cell that holds the text of a rule, behind an equals sign. */
function searchedReference(formula: string): string {
  // The forms that `testMarkup` writes: `NOT(ISERROR(SEARCH($B$2,A1)))` gives `=$B$2`, and
  // `LEFT(A1,LEN(C1))=C1` gives `=C1`. A quoted text matches neither branch, so the result is
  // empty.
  const found = /\bSEARCH\((\$?[A-Z]+\$?\d+),|^(?:LEFT|RIGHT)\(.*\)=(\$?[A-Z]+\$?\d+)$/i.exec(formula);
  return found ? `=${found[1] ?? found[2]}` : '';
}

/**
 * Turns a rule as it was read into the shape that dialogs hand to `ruleElement`, so that it can be
 * edited and written again.
 */
function graphicOf({ scale, bar, icons }: Rule): GraphicRule | undefined {
  if (scale) {
    // Colors belong to stops by their place; a stop without one gets white.
    const stops = scale.stops.map((stop, at) => ({
      ...typedStop(stop),
      color: scale.colors[at] ?? '#FFFFFF',
    }));
    return { kind: 'scale', stops };
  }
  if (bar) {
    const { color, showsValue, gradient } = bar;
    const stops = bar.stops.map(typedStop);
    return { kind: 'bar', color, showsValue, stops, ...(!gradient && { isSolid: true }) };
  }
  if (!icons) return undefined;
  const { set, reversed, showsValue } = icons;
  return { kind: 'icons', set, reversed, showsValue, stops: icons.stops.map(typedStop) };
}

function typedStop({ type, value }: Stop): NewStop {
  // The two automatic ends become one type. Their place tells them apart again when they are
  // written: the first is the least, a later one the largest.
  if (type === 'autoMin' || type === 'autoMax') return { type: 'auto', text: '' };
  // What isn't a number gets exactly one equals sign: `50` stays, while `$A$1` and `=$A$1` both
  // become `=$A$1`.
  const isFormula = value !== '' && !Number.isFinite(Number(value));
  return { type: type as NewStop['type'], text: isFormula ? `=${value.replace(/^=/, '')}` : value };
}
