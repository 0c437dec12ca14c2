// Letters to a list: the list, the fields in the text, and the letters that come of them.
import { createElement } from 'react';
import { insertEnvelope, insertLabels, repeatLabel } from '#docx/edit/merge/labels.ts';
import { insertMergeRule } from '#docx/edit/merge/merge-rule.ts';
import { placeholderOf } from '#docx/edit/merge/preview-record.ts';
import { insertField } from '#docx/edit/references/fields/insert-field.ts';
import { command } from '#pages/shared/commands/command.ts';
import type { FormField } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { CommandArea } from '#pages/word/commands/command-list.ts';
import type { WordView } from '#pages/word/view/word-view.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { openFinish } from './finish-merge.ts';
import { type MergeRule, mergeField, mergeRules } from './merge-rules.ts';
import { RecipientsDialog } from './recipients-dialog.tsx';

function columnsOf(view: WordView): readonly string[] {
  const { list } = view.merge;
  if (!list) throw new UserFacingError(tr('Choose the list first: Mailings ▸ Select Recipients.'));
  return list.fields;
}

/** A field that shows its name, or the record that the others show. */
function addField(view: WordView, name: string, code: string): void {
  view.edit(name, insertField(code, placeholderOf(code) ?? ''));
  view.merge.refresh();
}

function openFields(view: WordView): void {
  const columns = columnsOf(view);
  const choices = columns.map(column => ({ value: column, label: column }));
  const fields: readonly FormField[] = [
    { id: 'column', label: tr('Field'), kind: 'choice', value: columns[0]!, choices },
  ];
  openForm(view, tr('Insert Merge Field'), [{ fields }], ({ column = columns[0]! }) =>
    addField(view, tr('Merge Field'), mergeField(String(column))),
  );
}

const choice = (
  id: string,
  label: string,
  list: readonly (readonly [value: string, label: string])[],
): FormField => ({
  id,
  label,
  kind: 'choice',
  value: list[0]![0],
  choices: list.map(([value, shown]) => ({ value, label: shown })),
});

const names = [
  ['<<_TITLE0_ >><<_FIRST0_>><< _LAST0_>><< _SUFFIX0_>>', tr('Mr. Joshua Randall Jr.')],
  ['<<_FIRST0_>><< _LAST0_>>', tr('Joshua Randall')],
  ['<<_FIRST0_>>', tr('Joshua')],
  ['<<_TITLE0_ >><<_LAST0_>>', tr('Mr. Randall')],
] as const;

function openAddress(view: WordView): void {
  const fields: readonly FormField[] = [
    choice('name', tr('Recipient’s name'), names),
    { id: 'company', label: tr('Insert company name'), kind: 'switch', value: true },
    choice('country', tr('Country or region'), [
      ['2', tr('Only where it differs from yours')],
      ['1', tr('Always')],
      ['0', tr('Never')],
    ]),
    {
      id: 'home',
      label: tr('Your country'),
      kind: 'text',
      value: '',
      optional: true,
      when: ({ country }) => country === '2',
    },
  ];
  openForm(view, tr('Address Block'), [{ fields }], values => {
    const { name = names[0][0], company = true, country = '2', home = '' } = values;
    const lines = [
      String(name),
      ...(company ? ['<<_COMPANY_>>'] : []),
      '<<_STREET1_>>',
      '<<_STREET2_>>',
      '<<_CITY_>><<, _STATE_>><< _POSTAL_>>',
      '<<_COUNTRY_>>',
    ];
    const own = home ? ` \\e "${home}"` : '';
    addField(view, tr('Address Block'), `ADDRESSBLOCK \\f "${lines.join('\n')}" \\c ${country}${own}`);
  });
}

function openGreeting(view: WordView): void {
  const fields: readonly FormField[] = [
    { id: 'before', label: tr('Greeting'), kind: 'text', value: tr('Dear'), optional: true },
    choice('name', tr('Name'), [names[3], names[2], names[1], names[0]]),
    { id: 'after', label: tr('Behind the name'), kind: 'text', value: ',', optional: true },
    {
      id: 'unknown',
      label: tr('Where there is no name'),
      kind: 'text',
      value: tr('Dear Sir or Madam,'),
      optional: true,
    },
  ];
  openForm(view, tr('Greeting Line'), [{ fields }], values => {
    const {
      before = tr('Dear'),
      name = names[3][0],
      after = ',',
      unknown = tr('Dear Sir or Madam,'),
    } = values;
    const pattern = `<<_BEFORE_ ${before} >>${name}<<_AFTER_ ${after}>>`;
    addField(view, tr('Greeting Line'), `GREETINGLINE \\f "${pattern}" \\e "${unknown}"`);
  });
}

function openRule(view: WordView, { label, compares, fields, code }: MergeRule): void {
  const add = (written: string) => {
    view.edit(label, insertMergeRule(written));
    view.merge.refresh();
  };
  if (!fields) {
    add(code({}, []));
    return;
  }
  const columns = compares ? columnsOf(view) : [];
  openForm(view, label, [{ fields: fields(columns) }], values => add(code(values, columns)));
}

function openLabels(view: WordView): void {
  const number = (id: string, label: string, value: number): FormField => ({
    id,
    label,
    kind: 'number',
    value,
    least: 1,
    most: 20,
  });
  const fields: readonly FormField[] = [
    number('columns', tr('Number across'), 3),
    number('rows', tr('Number down'), 8),
  ];
  openForm(view, tr('Labels'), [{ fields }], ({ columns = 3, rows = 8 }) =>
    view.edit(tr('Labels'), insertLabels(Math.round(Number(columns)), Math.round(Number(rows)))),
  );
}

function openEnvelope(view: WordView): void {
  const text = (id: string, label: string): FormField => ({
    id,
    label,
    kind: 'text',
    value: '',
    optional: true,
    lines: 4,
  });
  const fields = [text('to', tr('Delivery address')), text('from', tr('Return address'))];
  openForm(view, tr('Envelopes'), [{ fields }], ({ to = '', from = '' }) =>
    view.edit(tr('Envelope'), insertEnvelope(String(to), String(from))),
  );
}

export const mailingCommands: CommandArea = view => {
  const enabled = !view.readOnly;
  const { merge } = view;
  const { length } = merge.records;
  const hasList = merge.list !== undefined;
  const go = (id: string, label: string, icon: string, to: number) =>
    command(`mailings.${id}`, label, () => merge.go(to), {
      icon,
      enabled: hasList && to >= 0 && to < length && to !== merge.shown,
    });
  const start = (kind: 'letters' | 'directory', label: string) =>
    command(
      `mailings.${kind}`,
      label,
      () => {
        merge.kind = kind;
        view.changed();
      },
      { enabled, checked: merge.kind === kind },
    );
  return [
    start('letters', tr('Letters')),
    start('directory', tr('Directory')),
    command('mailings.recipients', tr('Select Recipients…'), () => merge.choose(), {
      icon: 'PeopleAdd',
      enabled,
    }),
    command(
      'mailings.edit',
      tr('Edit Recipient List…'),
      () =>
        view.openDialog(() =>
          createElement(RecipientsDialog, {
            view,
            list: merge.list!,
            records: merge.records,
            take: (records: readonly number[]) => merge.select(records),
          }),
        ),
      { icon: 'PeopleEdit', enabled: enabled && hasList },
    ),
    command('mailings.field', tr('Insert Merge Field…'), () => openFields(view), {
      icon: 'TextboxMore',
      enabled,
    }),
    command('mailings.address', tr('Address Block…'), () => openAddress(view), {
      icon: 'ContactCard',
      enabled,
    }),
    command('mailings.greeting', tr('Greeting Line…'), () => openGreeting(view), {
      icon: 'HandWave',
      enabled,
    }),
    ...mergeRules.map(rule =>
      command(`mailings.rule.${rule.id}`, rule.label, () => openRule(view, rule), { enabled }),
    ),
    command('mailings.preview', tr('Preview Results'), () => merge.preview(!merge.isPreviewed), {
      icon: 'DocumentSearch',
      enabled,
      checked: merge.isPreviewed,
    }),
    go('first', tr('First Record'), 'Previous', 0),
    go('previous', tr('Previous Record'), 'ChevronLeft', merge.shown - 1),
    command('mailings.record', hasList ? `${merge.shown + 1} / ${length}` : '–', () => {}, {
      enabled: false,
    }),
    go('next', tr('Next Record'), 'ChevronRight', merge.shown + 1),
    go('last', tr('Last Record'), 'Next', length - 1),
    command('mailings.finish', tr('Edit Individual Documents…'), () => openFinish(view, 'document'), {
      icon: 'DocumentEdit',
      enabled,
    }),
    command('mailings.print', tr('Print Documents…'), () => openFinish(view, 'printer'), {
      icon: 'Print',
      enabled,
    }),
    command('mailings.labels', tr('Labels…'), () => openLabels(view), { icon: 'TableSimple', enabled }),
    command('mailings.updateLabels', tr('Update Labels'), () => view.edit(tr('Update Labels'), repeatLabel), {
      enabled,
    }),
    command('mailings.envelope', tr('Envelopes…'), () => openEnvelope(view), { icon: 'Mail', enabled }),
  ];
};
