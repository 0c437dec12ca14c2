// How the names of categories find room below or beside their axis: in lines, else turned, else only some of them.
import { type ChartBrush, lineStep, shortened, wrapped } from '#charts/paint/brush.ts';
import type { SceneFont } from '#types/scene.ts';

export interface ShownName {
  readonly index: number;
  readonly text: string;
}

export interface CategoryLabels {
  readonly shown: readonly ShownName[];
  /** Every so many categories have one. */
  readonly step: number;
  /** Degrees, clockwise. */
  readonly rotation: number;
  /** How far they reach from the axis. */
  readonly depth: number;
}

export interface LabelRules {
  readonly count: number;
  readonly nameOf: (index: number) => string;
  readonly font: SceneFont;
  /** From one category to the next. */
  readonly slot: number;
  readonly upright: boolean;
  /** Names that reach further from the axis are cut. */
  readonly deepest: number;
  readonly step?: number;
  readonly rotation?: number;
  /** A date is one word. */
  readonly isWhole?: boolean;
  /** How much room there is to the left of the axis, where turned names may not take more. */
  readonly before?: number;
  /** The first category stands at the very end of the axis. */
  readonly isAtEnd?: boolean;
}

/** Of more names than this only some are measured. */
const measuredNames = 64;
const mostLines = 4;

export function categoryLabels(rules: LabelRules, brush: ChartBrush): CategoryLabels {
  const measure = (text: string) => brush.widthOf(text, rules.font);
  const widest = widestName(rules, measure);
  if (rules.upright)
    return rules.rotation
      ? turnedBeside(rules, rules.rotation, widest, measure)
      : besideAxis(rules, widest, measure);
  if (rules.rotation) return turned(rules, rules.rotation, widest, measure);
  return (
    inLines(rules, widest, measure) ?? turned(rules, rules.slot < height(rules) ? -90 : -45, widest, measure)
  );
}

type Measure = (text: string) => number;

const height = ({ font }: LabelRules) => font.size * lineStep;

function widestName({ count, nameOf }: LabelRules, measure: Measure): number {
  const every = Math.max(Math.floor(count / measuredNames), 1);
  let widest = measure(nameOf(count - 1));
  for (let index = 0; index < count; index += every) widest = Math.max(widest, measure(nameOf(index)));
  return widest;
}

function everyNth(
  { count, nameOf }: LabelRules,
  step: number,
  fitted: (text: string, index: number) => string = text => text,
): ShownName[] {
  const shown: ShownName[] = [];
  for (let index = 0; index < count; index += step) {
    const text = fitted(nameOf(index), index);
    if (text) shown.push({ index, text });
  }
  return shown;
}

function besideAxis(rules: LabelRules, widest: number, measure: Measure): CategoryLabels {
  const { slot, deepest, font } = rules;
  const step = rules.step ?? Math.max(Math.ceil((height(rules) * 0.85) / slot), 1);
  const depth = Math.min(widest, deepest);
  const lines = Math.max(Math.floor((slot * step) / (font.size * lineStep)), 1);
  const fitted = (text: string) => (measure(text) <= depth ? text : inRoom(text, depth, lines, measure));
  return { shown: everyNth(rules, step, fitted), step, rotation: 0, depth };
}

/** Whether a text runs along an upright axis rather than away from it. */
export const runsUpright = (rotation: number): boolean =>
  Math.abs(Math.sin((rotation * Math.PI) / 180)) > 0.95;

function turnedBeside(rules: LabelRules, rotation: number, widest: number, measure: Measure): CategoryLabels {
  const { slot, deepest, font } = rules;
  const line = height(rules);
  if (runsUpright(rotation)) {
    const least = Math.max(Math.ceil(line / slot), 1);
    const lines = Math.min(Math.max(Math.floor(deepest / line), 1), mostLines);
    const shownBy = (every: number) =>
      everyNth(rules, every, text => inRoom(text, slot * every - font.size * 0.2, lines, measure));
    let step = rules.step ?? least;
    let shown = shownBy(step);
    // Some whole names tell more than the beginnings of all.
    while (!rules.step && step < 3 * least && shown.some(({ text }) => text.includes('…')))
      shown = shownBy(++step);
    const most = shown.reduce((sum, { text }) => Math.max(sum, text.split('\n').length), 1);
    return { shown, step, rotation, depth: most * line };
  }
  const angle = (rotation * Math.PI) / 180;
  const [sin, cos] = [Math.abs(Math.sin(angle)), Math.abs(Math.cos(angle))];
  const step = rules.step ?? Math.max(Math.ceil((line * 0.85) / (slot * Math.max(cos, 0.5))), 1);
  const longest = Math.max((deepest - font.size * sin) / cos, font.size * 2);
  const shown = everyNth(rules, step, text => shortened(text, longest, measure));
  return { shown, step, rotation, depth: Math.min(widest, longest) * cos + font.size * sin };
}

/** Broken between words into as many lines as there is room for; the rest is cut. */
function inRoom(text: string, width: number, lines: number, measure: Measure): string {
  const broken = wrapped(text, width, measure).split('\n');
  const rest = broken.slice(lines - 1).join(' ');
  return [...broken.slice(0, lines - 1), rest].map(line => shortened(line, width, measure)).join('\n');
}

/** Level, in one line or several; nothing where that would leave out too many. */
function inLines(rules: LabelRules, widest: number, measure: Measure): CategoryLabels | undefined {
  const { font, rotation, count } = rules;
  const line = height(rules);
  const step = rules.step ?? 1;
  // Names that stand nearer than words do read as one.
  const room = rules.slot * step - font.size * 0.3;
  if (widest <= room) return { rotation: 0, shown: everyNth(rules, step), step, depth: line };
  if (!rules.isWhole && count / step <= measuredNames) {
    const shown = everyNth(rules, step, text => wrapped(text, room, measure));
    const lines = shown.reduce((most, { text }) => Math.max(most, text.split('\n').length), 1);
    const fits = shown.every(({ text }) => text.split('\n').every(each => measure(each) <= room));
    if (fits && lines <= mostLines) return { rotation: 0, shown, step, depth: line * lines };
  }
  // Short names, such as those of years, rather leave some out; so do names that must lie level.
  const sparse = Math.max(Math.ceil((widest + font.size / 2) / rules.slot), step);
  const isShort = widest < font.size * 3 && sparse <= 12;
  if (!isShort && rotation === undefined && rules.slot >= 1) return undefined;
  return { rotation: 0, shown: everyNth(rules, sparse), step: sparse, depth: line };
}

function turned(rules: LabelRules, rotation: number, widest: number, measure: Measure): CategoryLabels {
  const { font, slot, deepest, isAtEnd, before = Number.POSITIVE_INFINITY } = rules;
  const angle = (Math.abs(rotation) * Math.PI) / 180;
  const [sin, cos] = [Math.sin(angle), Math.cos(angle)];
  const step = rules.step ?? Math.max(Math.ceil((height(rules) * 0.9) / (slot * Math.max(sin, 0.5))), 1);
  const longest = Math.max((deepest - font.size * cos) / Math.max(sin, 0.1), font.size * 2);
  const roomOf = (index: number) =>
    rotation < 0 ? (before + (index + (isAtEnd ? 0 : 0.5)) * slot) / Math.max(cos, 0.1) : longest;
  const shown = everyNth(rules, step, (text, index) =>
    shortened(text, Math.min(longest, roomOf(index)), measure),
  );
  const depth = Math.min(widest, longest) * sin + font.size * cos;
  return { shown, step, rotation, depth };
}
