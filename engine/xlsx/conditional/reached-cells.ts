// The cells for which a rule may give something else after others changed.
import type { ChangedArea } from '#xlsx/calculation/changes/changed-areas.ts';
import { type Edge, type ReadArea, readsOf } from '#xlsx/calculation/readers/reads.ts';
import type { WorkbookHost } from '#xlsx/calculation/workbook-host.ts';
import { programOf } from '#xlsx/formula/parser/program.ts';
import { type Range, rangesTouch } from '#xlsx/model/address.ts';
import { firstCell } from '#xlsx/read/ranges.ts';
import type { Rule } from './read-rules.ts';
import { isFormula } from './statistics.ts';

/** What a rule reads beside the cell that it is asked about. */
export interface RuleReads {
  readonly rule: Rule;
  /** As seen from the cell. */
  readonly areas: readonly ReadArea[];
  /** It compares the cell with all others that it covers. */
  readonly readsAll: boolean;
  /** It may change by itself, or its formulas can't be read. */
  readonly isRestless: boolean;
}

const comparing = new Set(['duplicateValues', 'uniqueValues', 'top10', 'aboveAverage']);

export function ruleReads(rule: Rule, host: WorkbookHost, sheet: number): RuleReads {
  const readsAll = comparing.has(rule.type) || Boolean(rule.scale || rule.bar || rule.icons);
  const { row, column } = firstCell(rule.ranges);
  const stops = (rule.scale ?? rule.bar ?? rule.icons)?.stops ?? [];
  const areas: ReadArea[] = [];
  let isRestless = rule.type === 'timePeriod' || stops.some(isFormula);
  for (const formula of rule.formulas) {
    try {
      const reads = readsOf(programOf(formula.replace(/^=/, ''), row, column), host, sheet, row, column);
      areas.push(...reads.areas);
      isRestless ||= reads.isVolatile || reads.usesNames || reads.seesHidden;
    } catch {
      isRestless = true;
    }
  }
  return { rule, areas, readsAll, isRestless };
}

export function reachedCells(
  { rule, areas, readsAll, isRestless }: RuleReads,
  sheet: number,
  changed: readonly ChangedArea[],
): readonly Range[] {
  const { ranges } = rule;
  if (isRestless) return ranges;
  if (readsAll && changed.some(area => area.sheet === sheet && rangesTouch(ranges, area))) return ranges;
  return areas.flatMap(read =>
    changed
      .filter(area => area.sheet === (read.sheet ?? sheet))
      .flatMap(area => ranges.flatMap(range => readersIn(range, read, area))),
  );
}

function readersIn(range: Range, { top, bottom, left, right }: ReadArea, area: Range): Range[] {
  const rows = readingLines(top, bottom, area.top, area.bottom);
  const columns = readingLines(left, right, area.left, area.right);
  const found = {
    top: Math.max(range.top, rows[0]),
    bottom: Math.min(range.bottom, rows[1]),
    left: Math.max(range.left, columns[0]),
    right: Math.min(range.right, columns[1]),
  };
  return found.top <= found.bottom && found.left <= found.right ? [found] : [];
}

const [none, all] = [
  [1, 0],
  [1, Number.POSITIVE_INFINITY],
] as const;

/** From which line to which one cells read something between `first` and `last`. */
function readingLines(start: Edge, end: Edge, first: number, last: number): readonly [number, number] {
  if (start.relative !== end.relative) return all;
  const [low, high] = start.at <= end.at ? [start.at, end.at] : [end.at, start.at];
  if (start.relative) return [first - high, last - low];
  return low <= last && high >= first ? all : none;
}
