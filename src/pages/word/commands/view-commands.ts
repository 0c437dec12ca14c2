// What else pages show: field codes, hidden text.
import { command } from '#pages/shared/commands/command.ts';
import type { FieldShading } from '#pages/word/view/shaded-field.ts';
import { tr } from '#types/tr.ts';
import type { CommandArea } from './command-list.ts';

const shadings: readonly (readonly [FieldShading, string])[] = [
  ['never', tr('Never')],
  ['selected', tr('When Selected')],
  ['always', tr('Always')],
];
export const shadingCommands = shadings.map(([which]) => `view.fieldShading.${which}`);

export const viewCommands: CommandArea = view => {
  const { fieldCodes = false, hiddenText } = view.options;
  const { surface } = view.pages;
  const paper = view.pages.paperSize(view.caretPage);
  const { width, height } = surface.visible();
  /** With some of the desk around the page. */
  const fit = (...shares: readonly number[]) =>
    view.setZoom(Math.min(Math.max(surface.zoom * Math.min(...shares) * 0.97, 0.1), 5));
  const toggleCodes = () => {
    view.show({ fieldCodes: !fieldCodes });
    view.focus();
  };
  return [
    command('view.pageWidth', tr('Page Width'), () => fit(width / paper.width), { icon: 'AutoFitWidth' }),
    command('view.wholePage', tr('Whole Page'), () => fit(width / paper.width, height / paper.height), {
      icon: 'AutoFitHeight',
    }),
    command('view.marks', tr('Show Formatting Marks'), () => view.toggleMarks(), {
      icon: 'TextParagraph',
      shortcut: 'Mod+Shift+8',
      checked: view.marksText,
    }),
    command('view.fieldCodes', tr('Field Codes'), () => toggleCodes(), {
      icon: 'BracesVariable',
      shortcut: 'Alt+F9',
      checked: fieldCodes,
    }),
    ...shadings.map(([which, label]) =>
      command(`view.fieldShading.${which}`, label, () => view.shadeFields(which), {
        checked: view.fieldShading === which,
      }),
    ),
    command(
      'view.hiddenText',
      tr('Hidden Text'),
      () => view.show({ hiddenText: hiddenText ? undefined : 'shown' }),
      { icon: 'EyeTracking', checked: hiddenText !== undefined },
    ),
  ];
};
