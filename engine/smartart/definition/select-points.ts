// Which items a layout definition speaks of: the axes, types and positions of its loops and conditions.
import { attr, attrIfAny, type XmlNode } from '#core/xml/node.ts';
import { type ContentPoint, isItem } from '#smartart/model/read-model.ts';

export type Variables = Readonly<Record<string, string>>;

/** The points that an element's `axis`, `ptType`, `st`, `cnt` and `step` select; each may list several steps. */
export function selectPoints(element: XmlNode, from: ContentPoint, defaultAxis = 'none'): ContentPoint[] {
  const list = (name: string) => attr(element, name).split(/\s+/).filter(Boolean);
  const axes = attr(element, 'axis', defaultAxis).split(/\s+/).filter(Boolean);
  const [types, starts, counts, steps] = [list('ptType'), list('st'), list('cnt'), list('step')];
  const hides = list('hideLastTrans');
  let points: ContentPoint[] = [from];
  for (const [at, axis] of axes.entries()) {
    const hidesLast = !['0', 'false'].includes(hides[at] ?? '');
    points = points.flatMap(point => {
      const all = along(axis, point).filter(each => isOfType(each, types[at] ?? 'all'));
      return range(hidesLast ? all.filter(each => !isLastTransition(each) || each === point) : all, {
        start: starts[at],
        count: counts[at],
        step: steps[at],
      });
    });
  }
  return points;
}

function along(axis: string, point: ContentPoint): ContentPoint[] {
  const siblings = () => point.parent?.line ?? [];
  const place = () => siblings().indexOf(point);
  switch (axis) {
    case 'self':
      return [point];
    case 'ch':
      return point.line;
    case 'des':
      return below(point);
    case 'desOrSelf':
      return [point, ...below(point)];
    case 'par':
      return point.parent ? [point.parent] : [];
    case 'ancst':
      return above(point);
    case 'ancstOrSelf':
      return [point, ...above(point)];
    case 'followSib':
      return siblings().slice(place() + 1);
    case 'precedSib':
      return siblings().slice(0, Math.max(0, place()));
    case 'follow':
      return siblings()
        .slice(place() + 1)
        .flatMap(each => [each, ...below(each)]);
    case 'preced':
      return siblings()
        .slice(0, Math.max(0, place()))
        .flatMap(each => [each, ...below(each)]);
    case 'root':
      return [above(point).at(-1) ?? point];
    default:
      return [];
  }
}

const below = (point: ContentPoint): ContentPoint[] => point.line.flatMap(each => [each, ...below(each)]);

function above(point: ContentPoint): ContentPoint[] {
  return point.parent ? [point.parent, ...above(point.parent)] : [];
}

/** Nothing follows the last item, so the transition after it shows only where a layout asks for it. */
function isLastTransition(point: ContentPoint): boolean {
  return point.type === 'sibTrans' && point.parent?.line.at(-1) === point;
}

/** Whether a point is of a type that layout definitions name. */
export function isOfType(point: ContentPoint, type: string): boolean {
  switch (type) {
    case 'all':
      return true;
    case 'node':
      return isItem(point);
    case 'norm':
    case 'nonAsst':
      return point.type === 'node';
    case 'nonNorm':
      return point.type === 'asst';
    default:
      return point.type === type;
  }
}

interface Range {
  readonly start?: string | undefined;
  readonly count?: string | undefined;
  readonly step?: string | undefined;
}

/** Some of the points: from the first or, with a negative start, from the end; each, or every so many. */
function range<T>(points: readonly T[], { start, count, step }: Range): T[] {
  const by = Math.trunc(Number(step ?? 1)) || 1;
  const from = start ? Number(start) : by < 0 ? -1 : 1;
  const first = from < 0 ? points.length + from : from - 1;
  const taken: T[] = [];
  for (let at = first < 0 && by > 0 ? 0 : first; at >= 0 && at < points.length; at += by)
    taken.push(points[at]!);
  return Number(count) > 0 ? taken.slice(0, Number(count)) : taken;
}

/** Whether a condition (`if`) holds for a point. */
function holds(condition: XmlNode, point: ContentPoint, variables: Variables): boolean {
  const expected = (fallback: string) => attr(condition, 'val', fallback);
  const operator = attr(condition, 'op', 'equ');
  const number = (actual: number) => compare(actual, operator, Number(expected('0')));
  const selected = () => selectPoints(condition, point, 'ch');
  switch (attr(condition, 'func')) {
    case 'cnt':
      return number(selected().length);
    case 'depth':
      return number(point.depth);
    case 'maxDepth': {
      const depths = selected().map(each => each.depth);
      const base = attr(condition, 'axis').startsWith('root') ? 0 : Math.min(...depths) - 1;
      return number(depths.length === 0 ? 0 : Math.max(...depths) - base);
    }
    case 'var':
      return compare(variables[attr(condition, 'arg')] ?? '', operator, expected(''));
    case 'pos':
      return number(position(selected()[0]).place);
    case 'revPos': {
      const { place, count } = position(selected()[0]);
      return number(place === 0 ? 0 : count - place + 1);
    }
    case 'posOdd':
      return number(position(selected()[0]).place % 2);
    case 'posEven': {
      const { place } = position(selected()[0]);
      return number(place === 0 ? 0 : 1 - (place % 2));
    }
    default:
      return false;
  }
}

/** A point's place among its like, from 1; 0 where it has none. */
function position(point: ContentPoint | undefined): { readonly place: number; readonly count: number } {
  const like = point?.parent?.line.filter(each => each.type === point.type) ?? [];
  const counted = like.filter(each => each === point || !isLastTransition(each));
  return { place: point ? counted.indexOf(point) + 1 : 0, count: counted.length };
}

function compare<T extends number | string>(actual: T, operator: string, expected: T): boolean {
  switch (operator) {
    case 'equ':
      return actual === expected;
    case 'neq':
      return actual !== expected;
    case 'gt':
      return actual > expected;
    case 'gte':
      return actual >= expected;
    case 'lt':
      return actual < expected;
    case 'lte':
      return actual <= expected;
    default:
      return false;
  }
}

/** The elements that apply to a point: each choice gives way to what its first condition that holds contains. */
export function applicable(
  elements: readonly XmlNode[],
  point: ContentPoint,
  variables: Variables,
): XmlNode[] {
  return elements.flatMap(element => {
    if (element.name !== 'choose') return [element];
    const branch = element.children.find(
      each => each.name === 'else' || (each.name === 'if' && holds(each, point, variables)),
    );
    return applicable(branch?.children ?? [], point, variables);
  });
}

/** The value of a layout variable's element; `dir` without one is "norm". */
export function variableValue(variable: XmlNode): string {
  return attrIfAny(variable, 'val') ?? variableDefaults[variable.name] ?? '';
}

export const variableDefaults: Variables = {
  orgChart: '0',
  chMax: '-1',
  chPref: '-1',
  bulletEnabled: '0',
  dir: 'norm',
  hierBranch: 'std',
  animOne: 'one',
  animLvl: 'none',
  resizeHandles: 'rel',
};
