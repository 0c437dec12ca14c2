// The ribbon's tab for letters to a list.
import type { RibbonTab } from '#pages/shared/commands/ribbon.ts';
import { button, large, menu, named, rows } from '#pages/shared/commands/ribbon-controls.ts';
import { tr } from '#types/tr.ts';
import { fieldCommands } from './mailing-commands.ts';
import { ruleCommands } from './merge-rules.ts';

/**
 * Lays the tab out as plain data: each group has a label and an ordered list of controls, and the
 * controls name commands by id instead of carrying handlers. Envelopes and labels are offered
 * twice under the same ids, as buttons in the first group and as entries of the menu in the
 * second, so a changed id has to change in both places. Two menus take their entries from lists
 * built elsewhere: `ruleCommands` follows `mergeRules`, so a rule added there appears here without
 * an edit, and `fieldCommands` fills the menu of merge fields.
 */
export const mailingsTab: RibbonTab = {
  id: 'mailings',
  label: tr('Mailings'),
  groups: [
    {
      label: tr('Create'),
      controls: [button('mailings.envelope', true), rows, button('mailings.labels', true)],
    },
    {
      label: tr('Start Mail Merge'),
      controls: [
        menu(
          tr('Start Mail Merge'),
          'MailMultiple',
          [
            'mailings.letters',
            'mailings.envelope',
            'mailings.labels',
            'mailings.directory',
            '',
            'mailings.none',
          ],
          true,
        ),
        large('mailings.recipients'),
        large('mailings.edit'),
      ],
    },
    {
      label: tr('Write & Insert Fields'),
      controls: [
        {
          kind: 'menu',
          label: tr('Insert Merge Field'),
          icon: 'TextboxMore',
          commands: fieldCommands,
          large: true,
          opening: 'mailings.columns',
        },
        button('mailings.address', true),
        named(tr('Rules'), 'BranchFork', ruleCommands),
        rows,
        button('mailings.greeting', true),
        button('mailings.match', true),
        button('mailings.updateLabels', true),
      ],
    },
    {
      label: tr('Preview Results'),
      controls: [
        { kind: 'toggle', command: 'mailings.preview', large: true },
        button('mailings.first'),
        button('mailings.previous'),
        button('mailings.record', true),
        button('mailings.next'),
        button('mailings.last'),
        rows,
      ],
    },
    {
      label: tr('Finish'),
      controls: [menu(tr('Finish & Merge'), 'MailCheckmark', ['mailings.finish', 'mailings.print'], true)],
    },
  ],
};
