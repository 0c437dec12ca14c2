// The marker's colors: documents know fifteen by name.
import type { ColorChoice } from '#pages/shared/commands/ribbon.ts';
import { tr } from '#types/tr.ts';

/**
 * The value is the name a document stores, and it often differs from the label: 'green' is shown
 * as Bright Green, while Green is 'darkGreen'. Don't align the names with the labels, or documents
 * would get another color. `color` is the tint that belongs to the name, such as #008080 for
 * 'darkCyan'.
 */
export const highlightColors: readonly ColorChoice[] = [
  { value: 'yellow', color: '#FFFF00', label: tr('Yellow') },
  { value: 'green', color: '#00FF00', label: tr('Bright Green') },
  { value: 'cyan', color: '#00FFFF', label: tr('Turquoise') },
  { value: 'magenta', color: '#FF00FF', label: tr('Pink') },
  { value: 'blue', color: '#0000FF', label: tr('Blue') },
  { value: 'red', color: '#FF0000', label: tr('Red') },
  { value: 'darkBlue', color: '#000080', label: tr('Dark Blue') },
  { value: 'darkCyan', color: '#008080', label: tr('Teal') },
  { value: 'darkGreen', color: '#008000', label: tr('Green') },
  { value: 'darkMagenta', color: '#800080', label: tr('Violet') },
  { value: 'darkRed', color: '#800000', label: tr('Dark Red') },
  { value: 'darkYellow', color: '#808000', label: tr('Dark Yellow') },
  { value: 'darkGray', color: '#808080', label: tr('Gray 50%') },
  { value: 'lightGray', color: '#C0C0C0', label: tr('Gray 25%') },
  { value: 'black', color: '#000000', label: tr('Black') },
];
