// The guides of a shape: named numbers that its outline, text box and handles are built from.

/** Guide names to values. Angles count in 60000ths of a degree. */
export type GuideTable = ReadonlyMap<string, number>;

/** Name and formula, as in `["x1", "*\/ w adj 100000"]`. */
export type Guide = readonly [name: string, formula: string];

const circle = 21_600_000;
const radians = (2 * Math.PI) / circle;

/** The names that every shape of that size knows; `wd4`, `hd6`, `ssd8` and their like come besides. */
function builtInGuides(width: number, height: number): Map<string, number> {
  const shorter = Math.min(width, height);
  const longer = Math.max(width, height);
  return new Map([
    ['w', width],
    ['r', width],
    ['h', height],
    ['b', height],
    ['l', 0],
    ['t', 0],
    ['hc', width / 2],
    ['vc', height / 2],
    ['ss', shorter],
    ['ls', longer],
    ['cd2', circle / 2],
    ['cd4', circle / 4],
    ['cd8', circle / 8],
    ['3cd4', (circle * 3) / 4],
    ['3cd8', (circle * 3) / 8],
    ['5cd8', (circle * 5) / 8],
    ['7cd8', (circle * 7) / 8],
    ['cd360', circle],
  ]);
}

/** What a number or a guide's name stands for; nothing when it stands for nothing. */
export function guideValue(text: string | null | undefined, guides: GuideTable): number | undefined {
  if (text === null || text === undefined || text === '') return undefined;
  const known = guides.get(text);
  if (known !== undefined) return known;
  const number = Number(text);
  if (Number.isFinite(number)) return number;
  const divided = /^(w|h|ss)d(\d+)$/.exec(text);
  return divided ? guides.get(divided[1]!)! / Number(divided[2]) : undefined;
}

type Formula = (x: number, y: number, z: number) => number;

/** The lower bound wins where a value is below it, else the upper one, also where the bounds cross. */
function pin(low: number, value: number, high: number): number {
  if (value < low) return low;
  return Math.min(value, high);
}

/** Shapes without width or height divide by nothing; they still have an outline, such as an arrow pressed into a line. */
const share = (whole: number, parts: number): number => (parts === 0 ? 0 : whole / parts);

const formulas: Readonly<Record<string, Formula>> = {
  '*/': (x, y, z) => share(x * y, z),
  '+-': (x, y, z) => x + y - z,
  '+/': (x, y, z) => share(x + y, z),
  '?:': (x, y, z) => (x > 0 ? y : z),
  abs: x => Math.abs(x),
  at2: (x, y) => Math.atan2(y, x) / radians,
  cat2: (x, y, z) => x * Math.cos(Math.atan2(z, y)),
  cos: (x, y) => x * Math.cos(y * radians),
  max: (x, y) => Math.max(x, y),
  min: (x, y) => Math.min(x, y),
  mod: (x, y, z) => Math.hypot(x, y, z),
  pin,
  sat2: (x, y, z) => x * Math.sin(Math.atan2(z, y)),
  sin: (x, y) => x * Math.sin(y * radians),
  // Extreme adjust values lead below zero; the shape is then drawn without that length.
  sqrt: x => Math.sqrt(Math.max(0, x)),
  tan: (x, y) => x * Math.tan(y * radians),
  val: x => x,
};

/** The result of one formula; nothing when it isn't one, or its result is no number. */
function evaluateFormula(formula: string, guides: GuideTable): number | undefined {
  const [name = '', ...operands] = formula.trim().split(/\s+/);
  const apply = formulas[name];
  const values = operands.map(operand => guideValue(operand, guides));
  if (apply === undefined || values.includes(undefined) || values.length < apply.length) return undefined;
  const result = apply(values[0]!, values[1]!, values[2]!);
  return Number.isFinite(result) ? result : undefined;
}

/**
 * All guides of a shape of that size: the built-in ones, its adjust values (`adjustments` stands in for those of
 * the same name), then its own guides. A guide that can't be worked out has no value.
 */
export function evaluateGuides(
  definition: { readonly av: readonly Guide[]; readonly gd: readonly Guide[] },
  width: number,
  height: number,
  adjustments: Readonly<Record<string, number>> = {},
): GuideTable {
  const guides = builtInGuides(width, height);
  const set = (name: string, value: number | undefined) => {
    if (value === undefined) guides.delete(name);
    else guides.set(name, value);
  };
  for (const [name, formula] of definition.av) {
    if (name !== '') set(name, adjustments[name] ?? evaluateFormula(formula, guides));
  }
  for (const [name, formula] of definition.gd) if (name !== '') set(name, evaluateFormula(formula, guides));
  return guides;
}
