// Drawings inside a drawing: the window in which an inner `svg` or a used `symbol` shows its own units.
import { attrIfAny, type XmlNode } from '#core/xml/node.ts';
import { identity, type Matrix, multiplied } from './transform.ts';
import { length, numbers } from './values.ts';

export interface Viewport {
  readonly width: number;
  readonly height: number;
}

export interface Opened {
  /** From the units inside to those outside. */
  readonly matrix: Matrix;
  readonly inside: Viewport;
  /** What lies outside of it isn't shown; counted inside. */
  readonly window: { readonly x: number; readonly y: number } & Viewport;
}

/** `use` may say how large that is which it shows. */
export function openViewport(node: XmlNode, outside: Viewport, use?: XmlNode): Opened {
  const size = (name: 'width' | 'height') => {
    const value = attrIfAny(use, name) ?? attrIfAny(node, name) ?? '100%';
    return value.trim().endsWith('%') ? (length(value) / 100) * outside[name] : length(value);
  };
  const [width, height] = [size('width'), size('height')];
  const corner: Matrix =
    node.name === 'svg' ? [1, 0, 0, 1, length(attrIfAny(node, 'x')), length(attrIfAny(node, 'y'))] : identity;
  const [x = 0, y = 0, across = 0, down = 0] = numbers(attrIfAny(node, 'viewBox') ?? '');
  if (!(across > 0 && down > 0))
    return { matrix: corner, inside: { width, height }, window: { x: 0, y: 0, width, height } };
  const fit = attrIfAny(node, 'preserveAspectRatio') ?? '';
  const [wide, high] = [width / across, height / down];
  const even = /slice/.test(fit) ? Math.max(wide, high) : Math.min(wide, high);
  const [sx, sy] = /^\s*none/.test(fit) ? [wide, high] : [even, even];
  const share = (axis: 'x' | 'Y') =>
    /Min/.test(part(fit, axis)) ? 0 : /Max/.test(part(fit, axis)) ? 1 : 0.5;
  const left = (width - across * sx) * share('x');
  const top = (height - down * sy) * share('Y');
  return {
    matrix: multiplied(corner, [sx, 0, 0, sy, left - x * sx, top - y * sy]),
    inside: { width: across, height: down },
    window: { x: x - left / sx, y: y - top / sy, width: width / sx, height: height / sy },
  };
}

/** Such as `Min` of `xMinYMax`. */
const part = (fit: string, axis: 'x' | 'Y'): string =>
  new RegExp(`${axis}(Min|Mid|Max)`).exec(fit)?.[1] ?? '';
