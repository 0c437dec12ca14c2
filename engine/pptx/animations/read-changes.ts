// What an effect changes of its shape over time, as its file says it: for effects that the program doesn't know by name.
import {
  attr,
  attrIfAny,
  booleanAttr,
  child,
  children,
  numberAttr,
  textContent,
  type XmlNode,
} from '#core/xml/node.ts';
import { type ColorContext, readColor } from '#drawing/colors/read-color.ts';
import type { ColorChange, EffectChange, KeyValue, ValueChange } from '#pptx/deck-model/animations.ts';
import { readMotionPath } from './paths/motion-path.ts';

/**
 * Several stored names lead to one property, as the three for a turn do. Names missing here and
 * among the colors yield no change.
 */
const kinds: Readonly<Record<string, ValueChange['of']>> = {
  ppt_x: 'x',
  ppt_y: 'y',
  ppt_w: 'width',
  ppt_h: 'height',
  r: 'turn',
  ppt_r: 'turn',
  'style.rotation': 'turn',
  'style.opacity': 'opacity',
  'style.visibility': 'visible',
  'style.fontWeight': 'bold',
  'style.fontStyle': 'italic',
  'style.textDecorationUnderline': 'underline',
  'style.fontFamily': 'font',
  'style.fontSize': 'fontSize',
};

const colored: Readonly<Record<string, ColorChange['of']>> = {
  fillcolor: 'fillColor',
  'fill.color': 'fillColor',
  'stroke.color': 'lineColor',
  'style.color': 'textColor',
  ppt_c: 'color',
};

/**
 * A change without its timing, which readChanges adds.
 */
type Values =
  Pick<ValueChange, 'of' | 'keys' | 'isAdded' | 'filter'> | Pick<ColorChange, 'of' | 'from' | 'to' | 'by'>;

/** Of the behaviors of one effect. */
export const readChanges = (behaviors: XmlNode | undefined, colors: ColorContext): readonly EffectChange[] =>
  (behaviors?.children ?? []).flatMap(node => {
    const time = child(child(node, 'cBhvr'), 'cTn');
    // With several start conditions the latest counts: 200 and 500 give 500. None, or only
    // negative ones, give 0.
    const starts = children(child(time, 'stCondLst'), 'cond').map(each => numberAttr(each, 'delay', 0));
    // Stored in thousandths, so 2000 is two rounds; a single round is left out of the result.
    const rounds = numberAttr(time, 'repeatCount', 1000) / 1000;
    // One behavior may change two properties, such as x and y, and both get the same timing.
    return valuesOf(node, colors).map(values => ({
      ...values,
      fromMs: Math.max(0, ...starts),
      durationMs: numberAttr(time, 'dur', 1),
      ...(rounds > 1 && { rounds }),
      ...paceOf(attr(time, 'tmFilter')),
      ...(booleanAttr(time, 'autoRev') && { goesBack: true as const }),
    }));
  });

/** Such as `0,0; 0.5,0.2; 1,1`. */
function paceOf(filter: string): Partial<Pick<ValueChange, 'pace'>> {
  const points = filter.split(';').map(point => point.split(',').map(Number) as [number, number]);
  // One bad point discards the whole pace, and so does a semicolon at the end, whose point has no
  // second number. A lone point is no pace either.
  const isTold = points.length > 1 && points.every(([at, is]) => Number.isFinite(at) && Number.isFinite(is));
  return isTold ? { pace: points } : {};
}

function valuesOf(node: XmlNode, colors: ColorContext): readonly Values[] {
  const steady = (text: string): readonly KeyValue[] => [{ at: 0, value: text }];
  const way = (from: string, to: string): readonly KeyValue[] => [
    { at: 0, value: from },
    { at: 1, value: to },
  ];
  // Only the first attribute name decides; motion, turning, scaling and filters don't need it.
  const [name = ''] = children(child(child(node, 'cBhvr'), 'attrNameLst'), 'attrName').map(textContent);
  const of = kinds[name];
  switch (node.name) {
    case 'set': {
      // Color is tried first; if none can be read, the name may still stand for a plain property.
      const to = readColor(child(child(node, 'to'), 'clrVal'), colors);
      if (to && colored[name]) return [{ of: colored[name], to }];
      return of ? [{ of, keys: steady(valueIn(child(node, 'to'))) }] : [];
    }
    case 'animClr':
      return colored[name] ? [{ of: colored[name], ...colorWay(node, colors) }] : [];
    case 'anim':
      return of ? [animated(node, of)] : [];
    case 'animMotion': {
      const path = readMotionPath(attr(node, 'path'));
      if (!path) return [];
      // Curves are reduced to their ends, and the moments are spread evenly whatever the lengths:
      // three points lie at 0, 0.5 and 1. The division is sound because the reader refuses paths
      // without segments.
      const points = [path.start, ...path.segments.map(({ to }) => to)];
      return (['x', 'y'] as const).map(axis => ({
        of: axis,
        isAdded: true,
        keys: points.map((point, at) => ({ at: at / (points.length - 1), value: String(point[axis]) })),
      }));
    }
    case 'animRot': {
      // From 60000ths to degrees: 5400000 is 90. An angle of 0 here gives way to the stated end.
      const by = numberAttr(node, 'by', 0) / 60_000;
      const [from, to] = ['from', 'to'].map(each => numberAttr(node, each, 0) / 60_000);
      return [{ of: 'turn', isAdded: true, keys: way(String(from), String(by || to)) }];
    }
    case 'animScale': {
      const share = (place: string, axis: 'x' | 'y') =>
        numberAttr(child(node, place), axis, 100_000) / 100_000;
      // A relative scale is preferred to an absolute end. Both are multiples of the shape's own
      // size, so 150000 across becomes ppt_w*1.5, and a missing axis stays at 1.
      const end = child(node, 'by') ? 'by' : 'to';
      return (['x', 'y'] as const).map(axis => ({
        of: axis === 'x' ? 'width' : 'height',
        keys: way(
          `ppt_${axis === 'x' ? 'w' : 'h'}*${share('from', axis)}`,
          `ppt_${axis === 'x' ? 'w' : 'h'}*${share(end, axis)}`,
        ),
      }));
    }
    case 'animEffect':
      // Says once more, for other programs, how clear the shape becomes.
      if (attr(node, 'filter') === 'image') return [];
      // Keys tell how much of the shape is shown, from 0 to 1 or back.
      return [
        {
          of: 'filter',
          filter: attr(node, 'filter'),
          keys: attr(node, 'transition') === 'out' ? way('1', '0') : way('0', '1'),
        },
      ];
    default:
      return [];
  }
}

/**
 * Leaves out each end that can't be read. The step is worked out in any case but handed on only if
 * the node has one.
 */
function colorWay(node: XmlNode, colors: ColorContext): Pick<ColorChange, 'from' | 'to' | 'by'> {
  const [from, to] = ['from', 'to'].map(place => readColor(child(node, place), colors));
  const step = child(node, 'by')?.children[0];
  const share = (name: string) => numberAttr(step, name, 0) / 100_000;
  // Hue is an angle in 60000ths of a degree; the other parts are shares of 100000.
  const by: ColorChange['by'] =
    step?.name === 'hsl'
      ? { space: 'hsl', values: [numberAttr(step, 'h', 0) / 60_000, share('s'), share('l')] }
      : { space: 'rgb', values: [share('r'), share('g'), share('b')] };
  return { ...(from && { from }), ...(to && { to }), ...(step && { by }) };
}

/** Values at moments, or from one to another. */
function animated(node: XmlNode, of: ValueChange['of']): Values {
  const stated = children(child(node, 'tavLst'), 'tav').map((each): KeyValue => {
    const formula = attrIfAny(each, 'fmla');
    const value = valueIn(child(each, 'val'));
    return { at: numberAttr(each, 'tm', 0) / 100_000, value, ...(formula && { formula }) };
  });
  // Stated moments win; from, to and by are looked at only without them.
  if (stated.length > 0) return { of, keys: stated };
  const [from, to, by] = ['from', 'to', 'by'].map(name => attrIfAny(node, name));
  // A step counts from 0 and is added to the shape's own value: by 0.25 gives 0 to 0.25, added. An
  // end alone starts from the own value, and with nothing stated both keys are equal.
  const start = from ?? (by ? '0' : ownValue(of));
  const keys = [
    { at: 0, value: start },
    { at: 1, value: by ?? to ?? start },
  ];
  return { of, keys, ...(by && { isAdded: true as const }) };
}

/** What a shape has of itself, as formulas call it. */
function ownValue(of: ValueChange['of']): string {
  // Font size is counted as a multiple, so its own value is 1. Width and height take the short
  // names that the scaling formulas use too.
  if (of === 'fontSize') return '1';
  return `ppt_${of === 'width' ? 'w' : of === 'height' ? 'h' : of}`;
}

/**
 * Takes the first child whatever its type, so strings, numbers and booleans all come out as text.
 */
const valueIn = (node: XmlNode | undefined): string => attr(node?.children[0], 'val');
