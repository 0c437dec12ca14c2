// What the ribbons of slides and Word documents have alike.
import { tr } from '#types/tr.ts';
import type { RibbonControl, RibbonGroup } from './ribbon.ts';
import { button, large, menu, rows, toggle } from './ribbon-controls.ts';
import { letterCases } from './usual-choices.ts';

/**
 * The controls hold nothing but ids, such as `edit.paste`; what they do comes from the commands
 * that slides and Word documents supply. An id changed here has to change in their tables too.
 */
export const clipboardGroup: RibbonGroup = {
  label: tr('Clipboard'),
  rank: 1,
  controls: [
    large('edit.paste'),
    button('edit.cut'),
    button('edit.copy'),
    rows,
    button('edit.pasteText'),
    toggle('format.paint'),
  ],
};

/**
 * It has no `rank`, unlike the clipboard's group. Ribbons that import it share this one object, so
 * one that needs more controls should build a group of its own from it.
 */
export const editingGroup: RibbonGroup = {
  label: tr('Editing'),
  controls: [button('edit.find', true), rows, button('edit.replace', true)],
};

/** The upper row of the font group. */
export const fontControls: readonly RibbonControl[] = [
  { kind: 'font', command: 'font.family' },
  { kind: 'size', command: 'font.size' },
  button('font.grow'),
  button('font.shrink'),
  menu(
    tr('Change Case'),
    'TextCaseTitle',
    letterCases.map(([mode]) => `case.${mode}`),
  ),
  button('font.clear'),
];

/** The lower one, before its colors. */
export const fontSwitches: readonly RibbonControl[] = [
  toggle('font.bold'),
  toggle('font.italic'),
  toggle('font.underline'),
  toggle('font.strike'),
  toggle('font.subscript'),
  toggle('font.superscript'),
];
