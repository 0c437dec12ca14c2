// The properties of a control as its two parts store them: attributes in the newer one, elements in the older drawing.
import type { ControlProperties, ControlType } from '#xlsx/drawings/controls/form-control.ts';

type Stored = readonly (readonly [name: string, value: string | number | undefined])[];

const unless = <T>(value: T, usual: T): T | undefined => (value === usual ? undefined : value);
const named = (text: string): string | undefined => text || undefined;

/** All that the program writes; other attributes are kept as they are. */
export const writtenAttributes: ReadonlySet<string> = new Set([
  'objectType',
  'val',
  'min',
  'max',
  'inc',
  'page',
  'fmlaLink',
  'fmlaRange',
  'dropLines',
  'dropStyle',
  'dx',
  'sel',
  'checked',
  'noThreeD',
  'horiz',
  'lockText',
]);

/** Those of the control's part, in their order; without a value they are left out. */
export function attributesOf(type: ControlType, properties: ControlProperties): Stored {
  const { val, min, max, inc, page, fmlaLink, fmlaRange, dropLines, sel, checked, threeD, horiz } =
    properties;
  const link = ['fmlaLink', named(fmlaLink)] as const;
  const flat = ['noThreeD', threeD ? undefined : 1] as const;
  const list = [['fmlaRange', named(fmlaRange)], flat, ['sel', sel], ['val', 0]] as const;
  const own = (): Stored => {
    switch (type) {
      case 'Spin':
      case 'Scroll':
        return [
          ['dx', 16],
          link,
          ['horiz', horiz ? 1 : undefined],
          ['inc', unless(inc, 1)],
          ['max', max],
          ['min', unless(min, 0)],
          flat,
          ['page', type === 'Scroll' ? page : undefined],
          ['val', val],
        ];
      case 'Drop':
        return [['dropLines', unless(dropLines, 8)], ['dropStyle', 'combo'], ['dx', 16], link, ...list];
      case 'List':
        return [['dx', 16], link, ...list];
      case 'CheckBox':
      case 'Radio':
        return [['checked', unless(checked, 'Unchecked')], link, ['lockText', 1], flat];
      case 'GBox':
        return [flat];
      case 'Button':
      case 'Label':
        return [['lockText', 1]];
    }
  };
  return [['objectType', type], ...own()];
}

/** The older drawing calls one kind otherwise. */
export const olderType = (type: ControlType): string => (type === 'CheckBox' ? 'Checkbox' : type);

/** What the program writes into the older drawing; other elements, such as the protection, are kept. */
export const writtenElements: ReadonlySet<string> = new Set([
  'Val',
  'Min',
  'Max',
  'Inc',
  'Page',
  'Dx',
  'Horiz',
  'FmlaLink',
  'FmlaRange',
  'Sel',
  'DropStyle',
  'DropLines',
  'Checked',
  'NoThreeD',
  'NoThreeD2',
]);

/** The elements for the older drawing; an empty text stands for an element without content. */
export function elementsOf(type: ControlType, properties: ControlProperties): Stored {
  const { val, min, max, inc, page, fmlaLink, fmlaRange, dropLines, sel, checked, threeD, horiz } =
    properties;
  const link = ['FmlaLink', named(fmlaLink)] as const;
  const flat = ['NoThreeD', threeD ? undefined : ''] as const;
  switch (type) {
    case 'Spin':
    case 'Scroll':
      return [
        ['Val', val],
        ['Min', min],
        ['Max', max],
        ['Inc', inc],
        ['Page', page],
        ['Horiz', horiz ? '' : undefined],
        ['Dx', 16],
        link,
        flat,
      ];
    case 'Drop':
    case 'List': {
      const isDrop = type === 'Drop';
      return [
        ['FmlaRange', named(fmlaRange)],
        ['Val', 0],
        ['Dx', 16],
        link,
        ['Sel', sel],
        ['NoThreeD2', threeD ? undefined : ''],
        ['DropStyle', isDrop ? 'Combo' : undefined],
        ['DropLines', isDrop ? dropLines : undefined],
      ];
    }
    case 'CheckBox':
    case 'Radio':
      return [['Checked', { Checked: 1, Mixed: 2, Unchecked: undefined }[checked]], link, flat];
    case 'GBox':
      return [flat];
    case 'Button':
    case 'Label':
      return [];
  }
}
