// Lays out an equation.
import type { MathFont, MathNode } from '#math/model/math-node.ts';
import { compose, type MathBox, type MathCaret } from './math-box.ts';
import { layPlaceholder, layRow, layWords } from './rows.ts';
import { layScripts } from './scripts.ts';
import { layAccent, layBordered, layDelimiters, layOperator, layRadical } from './signs.ts';
import { layArray, layFraction, layLimit, layMatrix } from './stacks.ts';
import { type MathSetting, type MathStyle, sizeIn } from './styles.ts';

/**
 * Turns a tree of formula nodes into one box of placed letters, strokes and carets. The entry
 * point builds a setting that carries the text measurer and a function for laying inner nodes, so
 * the layout functions in the other modules recurse through that setting. Every node goes through
 * a dispatch on its kind. A structure that has a stop then gets one caret before and one behind
 * the carets its content already brought.
 */
export type MeasureMath = (text: string, font: MathFont) => number;

/** `display` for an equation on lines of its own, whose parts have more room. */
export function layoutMath(
  node: MathNode,
  measure: MeasureMath,
  style: 'display' | 'text' = 'text',
): MathBox {
  // The closure names the very setting it is part of, which works because it first runs after the
  // assignment.
  const setting: MathSetting = { measure, lay: (inner, innerStyle) => lay(inner, innerStyle, setting) };
  return setting.lay(node, style);
}

/** Carets stand before and behind every structure, around those in it. */
function lay(node: MathNode, style: MathStyle, setting: MathSetting): MathBox {
  const box = layNode(node, style, setting);
  // Text and placeholders set their own carets, so adding a pair here would double them.
  if (!node.stop || node.kind === 'text' || node.kind === 'placeholder') return box;
  const { argument, index } = node.stop;
  const size = 'font' in node && node.font ? sizeIn(node.font, style) : 0;
  const caret = (at: number, x: number): MathCaret => ({ argument, index: at, x, y: 0, size });
  // A structure at index 2 gets carets 2 and 3, at its left and right ends.
  return { ...box, carets: [caret(index, 0), ...box.carets, caret(index + 1, box.width)] };
}

function layNode(node: MathNode, style: MathStyle, setting: MathSetting): MathBox {
  switch (node.kind) {
    case 'row':
      return layRow(node, style, setting);
    case 'text':
      // Wrapping in a row can't loop: layRow splits such text into letters itself and doesn't hand
      // it back here.
      return node.normal
        ? layWords(node, style, setting)
        : layRow({ kind: 'row', items: [node] }, style, setting);
    case 'placeholder':
      return layPlaceholder(node, style);
    case 'fraction':
      return layFraction(node, style, setting);
    case 'scripts':
      return layScripts(node, style, setting);
    case 'radical':
      return layRadical(node, style, setting);
    case 'delimiters':
      return layDelimiters(node, style, setting);
    case 'operator':
      return layOperator(node, style, setting);
    case 'limit':
      return layLimit(node, style, setting);
    case 'function': {
      const name = setting.lay(node.name, style);
      const x = name.width + sizeIn(node.font, style) / 6;
      return compose([
        { box: name, x: 0, y: 0 },
        { box: setting.lay(node.body, style), x, y: 0 },
      ]);
    }
    case 'accent':
      return layAccent(node, style, setting);
    case 'bordered':
      return layBordered(node, style, setting);
    case 'phantom': {
      const box = setting.lay(node.body, style);
      const without = node.without ?? [];
      // Each side named in `without` becomes 0 and overrides the box's own measure, while a hidden
      // body loses its items but keeps its carets.
      const room = Object.fromEntries(without.map(side => [side, 0]));
      return { ...box, ...room, ...(node.hidden && { items: [] }) };
    }
    case 'matrix':
      return layMatrix(node, style, setting);
    case 'array':
      return layArray(node, style, setting);
  }
}
