// What else pages show: field codes, hidden text.

import { command } from '#pages/shared/commands/command.ts';
import { tr } from '#types/tr.ts';
import type { CommandArea } from './command-list.ts';

export const viewCommands: CommandArea = view => {
  const { fieldCodes = false, hiddenText } = view.options;
  return [
    command('view.marks', tr('Show Formatting Marks'), () => view.toggleMarks(), {
      icon: 'TextParagraph',
      shortcut: 'Mod+Shift+8',
      checked: view.marksText,
    }),
    command('view.fieldCodes', tr('Field Codes'), () => view.show({ fieldCodes: !fieldCodes }), {
      icon: 'BracesVariable',
      shortcut: 'Alt+F9',
      checked: fieldCodes,
    }),
    command(
      'view.hiddenText',
      tr('Hidden Text'),
      () => view.show({ hiddenText: hiddenText ? undefined : 'shown' }),
      { icon: 'EyeTracking', checked: hiddenText !== undefined },
    ),
  ];
};
