// How the names of categories find room below or beside their axis: in lines, else turned, else only some of them.
import { type ChartBrush, lineStep, wrapped } from '#charts/paint/brush.ts';
import type { SceneFont } from '#types/scene.ts';

export interface CategoryLabels {
  readonly texts: readonly string[];
  readonly step: number;
  /** Degrees, clockwise. */
  readonly rotation: number;
  /** How far they reach from the axis. */
  readonly depth: number;
  /** How far a turned first name reaches to the left of its category. */
  readonly overhang?: number;
}

export interface LabelRules {
  readonly font: SceneFont;
  /** From one category to the next. */
  readonly slot: number;
  readonly upright: boolean;
  readonly step?: number;
  readonly rotation?: number;
}

/** Turned labels may take this much, the rest is cut. */
const deepest = 90;

export function categoryLabels(
  texts: readonly string[],
  rules: LabelRules,
  brush: ChartBrush,
): CategoryLabels {
  const { font, slot, upright, rotation } = rules;
  const line = font.size * lineStep;
  const widths = texts.map(text => brush.widthOf(text, font));
  const widest = Math.max(...widths, 0);
  if (upright) {
    const step = rules.step ?? Math.max(Math.ceil((line * 0.85) / slot), 1);
    return { texts, step, rotation: 0, depth: Math.min(widest, 150) };
  }
  if (rotation === undefined) {
    if (widest <= slot * (rules.step ?? 1)) return { texts, step: rules.step ?? 1, rotation: 0, depth: line };
    const broken = texts.map(text => wrapped(text, slot, each => brush.widthOf(each, font)));
    const lines = Math.max(...broken.map(text => text.split('\n').length));
    const fits = broken.every(text => brush.widthOf(text, font) <= slot);
    if (fits && lines <= 4) return { texts: broken, step: rules.step ?? 1, rotation: 0, depth: line * lines };
    // Short names, such as those of years, rather leave some out.
    const step = Math.ceil((widest + font.size / 2) / slot);
    if (widest < font.size * 3 && step <= 12) return { texts, step, rotation: 0, depth: line };
  }
  const turn = rotation ?? (slot < line * 1.2 ? -90 : -45);
  const angle = (Math.abs(turn) * Math.PI) / 180;
  const step = rules.step ?? Math.max(Math.ceil((line * 0.9) / (slot * Math.max(Math.sin(angle), 0.5))), 1);
  const depth = Math.min(widest * Math.sin(angle) + font.size * Math.cos(angle), deepest);
  const overhang = turn < 0 ? Math.min((widths[0] ?? 0) * Math.cos(angle), deepest) - slot / 2 : 0;
  return { texts, step, rotation: turn, depth, overhang };
}
