// Form controls on a worksheet: check boxes, lists, spinners and the like, as their parts describe them.

import { attr, booleanAttr, numberAttr, type XmlNode } from '#core/xml/node.ts';
import type { Box } from '#types/scene.ts';
import type { CellsFollowed } from '#xlsx/drawings/object-list.ts';

/** The names are those of the file format. */
export const controlTypes = [
  'Button',
  'CheckBox',
  'Drop',
  'GBox',
  'Label',
  'List',
  'Radio',
  'Scroll',
  'Spin',
] as const;

export type ControlType = (typeof controlTypes)[number];
export type Checked = 'Checked' | 'Mixed' | 'Unchecked';

export interface ControlProperties {
  readonly val: number;
  readonly min: number;
  readonly max: number;
  readonly inc: number;
  readonly page: number;
  /** The cell that has the control's value; "" without one. */
  readonly fmlaLink: string;
  /** The cells with the choices of a list. */
  readonly fmlaRange: string;
  readonly dropLines: number;
  /** Which choice is selected, from 1; 0 for none. */
  readonly sel: number;
  readonly checked: Checked;
  readonly threeD: boolean;
  readonly horiz: boolean;
}

/** A piece of a label; sizes are points. */
export interface LabelRun {
  readonly text: string;
  readonly family: string;
  readonly size: number;
  readonly color: string;
}

export interface LabelAlign {
  readonly horizontal: 'left' | 'center' | 'right';
  readonly vertical: 'top' | 'center' | 'bottom';
}

export interface FormControl {
  /** By this number all parts of the file know the control. */
  readonly shapeId: string;
  readonly name: string;
  readonly type: ControlType;
  /** In points of the sheet. */
  readonly box: Box;
  /** What changes with the cells below it. */
  readonly follows: CellsFollowed;
  readonly properties: ControlProperties;
  readonly label: readonly LabelRun[];
  readonly align: LabelAlign;
  /** What lies behind it, where anything does. */
  readonly fill?: string;
  /** The macro that a click would run; "" without one. */
  readonly macro: string;
  /** The part with its properties. */
  readonly part: string;
  readonly hidden: boolean;
  /** The protection of a sheet covers it. */
  readonly locked: boolean;
  readonly prints: boolean;
}

const usual = { val: 0, min: 0, inc: 1, page: 10, dropLines: 8, sel: 0 };

/** What a new control of the kind has. */
export const usualProperties = (type: ControlType): ControlProperties => ({
  ...usual,
  max: type === 'Scroll' ? 100 : 30_000,
  fmlaLink: '',
  fmlaRange: '',
  checked: 'Unchecked',
  threeD: type === 'Drop' || type === 'List' || type === 'Spin' || type === 'Scroll',
  horiz: false,
});

/** Kind and properties from the root of the control's part; nothing for a kind that no control has. */
export function readProperties(
  root: XmlNode,
): { readonly type: ControlType; readonly properties: ControlProperties } | undefined {
  const type = controlTypes.find(each => each === attr(root, 'objectType'));
  if (!type) return undefined;
  const defaults = usualProperties(type);
  const number = (name: 'val' | 'min' | 'max' | 'inc' | 'page' | 'dropLines' | 'sel') =>
    numberAttr(root, name, defaults[name]);
  const checked = attr(root, 'checked');
  const properties: ControlProperties = {
    val: number('val'),
    min: number('min'),
    max: number('max'),
    inc: number('inc'),
    page: number('page'),
    fmlaLink: attr(root, 'fmlaLink'),
    fmlaRange: attr(root, 'fmlaRange'),
    dropLines: number('dropLines'),
    sel: number('sel'),
    checked: checked === 'Checked' || checked === 'Mixed' ? checked : 'Unchecked',
    threeD: booleanAttr(root, 'noThreeD') !== true,
    horiz: booleanAttr(root, 'horiz') === true,
  };
  return { type, properties };
}
