// Letters to a list: the list, the fields in the text, and the letters that come of them.
import { createElement } from 'react';
import { envelopeSizes, labelSheets } from '#docx/edit/merge/label-sheets.ts';
import { insertMergeRule } from '#docx/edit/merge/merge-rule.ts';
import { placeholderOf } from '#docx/edit/merge/preview-record.ts';
import { fieldCodeAt } from '#docx/edit/references/fields/field-commands.ts';
import { insertField } from '#docx/edit/references/fields/insert-field.ts';
import { languageNumber } from '#formats/locale/language-ids.ts';
import { usesLetterPaper } from '#formats/locale/paper.ts';
import { type CommandRow, commandTable } from '#pages/shared/commands/command-table.ts';
import type { FormField } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { region } from '#pages/shared/settings/settings.ts';
import { awaitsMore, editFieldCode, setCode } from '#pages/word/commands/references/field-commands.ts';
import type { WordWriting } from '#pages/word/word-writing.ts';
import { tr } from '#types/tr.ts';
import { openFinish } from './finish-merge.ts';
import { openMatch } from './match-fields.ts';
import { longText, type MergeRule, mergeField, mergeRules } from './merge-rules.ts';
import { RecipientsDialog } from './recipients-dialog.tsx';

/**
 * Waits until the list is read. Where there is none to read, needList throws an error meant for
 * the person, so callers get no further and open no form.
 */
const columnsOf = async (view: WordWriting): Promise<readonly string[]> =>
  (await view.merge.needList()).fields;

/** So many columns stand in the menu itself; all others are in the dialog below them. */
const listedColumns = 25;
/**
 * Both the list of ids and the rows build their ids here, counting from 0, so they can't drift
 * apart.
 */
const columnCommand = (at: number) => `mailings.column.${at}`;
/**
 * Holds all the column ids whatever the list has; rows without a column report themselves absent.
 */
export const fieldCommands = [
  ...Array.from({ length: listedColumns }, (_, at) => columnCommand(at)),
  'mailings.field',
];

/**
 * The rows are made when the module loads, before any list is known, so a row knows only its place
 * and looks up the name when asked. With three columns, places 0 to 2 get labels and 3 to 24 are
 * absent.
 */
const columnRow = (_: unknown, at: number): Row => ({
  id: columnCommand(at),
  label: tr('Merge Field'),
  now({ enabled, merge }) {
    const label = merge.list?.fields[at];
    return label === undefined ? { absent: true } : { enabled, label };
  },
  run: ({ view, merge }) => {
    // Relies on now having shown the row: neither the list nor the column is checked again.
    const code = mergeField(merge.list!.fields[at]!);
    // Such as the name of a picture's file. Whoever types that code goes on with it.
    if (awaitsMore(view)) editFieldCode(view, `{ ${code} }`);
    else addField(view, tr('Merge Field'), code);
  },
});

/** A field that shows its name, or the record that the others show. */
function addField(view: WordWriting, name: string, code: string): void {
  // The field has to be in the text before refresh, which puts the record's value in place of the
  // name while a preview is on and otherwise does nothing.
  view.edit(name, insertField(code, placeholderOf(code) ?? '', view.format.changes));
  view.merge.refresh();
}

async function openFields(view: WordWriting): Promise<void> {
  // Awaited before the form is built, since its choices and its first value come from the columns.
  const columns = await columnsOf(view);
  const choices = columns.map(column => ({ value: column, label: column }));
  const fields: readonly FormField[] = [
    { id: 'column', label: tr('Field'), kind: 'choice', value: columns[0]!, choices },
  ];
  openForm(view, tr('Insert Merge Field'), [{ fields }], ({ column = columns[0]! }) => {
    const code = mergeField(String(column));
    // Looked up when the form is answered, and only if a code at the caret is still waiting for
    // more. Otherwise the field goes into the text by itself.
    const around = awaitsMore(view) ? fieldCodeAt(view.session, view.selection) : undefined;
    // The code typed so far is taken to end within an open quote: `INCLUDEPICTURE "` gets the
    // merge field in braces and then the closing quote.
    if (around) setCode(view, `${around.code}{ ${code} }"`);
    else addField(view, tr('Merge Field'), code);
  });
}

/**
 * The first entry is preset, so the list mustn't be empty and its order decides what people get
 * who change nothing.
 */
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

/**
 * Blanks stand inside the double brackets, so they belong to their part and go with it when it is
 * empty. The order counts: the address presets the first pattern, the greeting the last.
 */
const names = [
  ['<<_TITLE0_ >><<_FIRST0_>><< _LAST0_>><< _SUFFIX0_>>', tr('Mr. Joshua Randall Jr.')],
  ['<<_FIRST0_>><< _LAST0_>>', tr('Joshua Randall')],
  ['<<_FIRST0_>>', tr('Joshua')],
  ['<<_TITLE0_ >><<_LAST0_>>', tr('Mr. Randall')],
] as const;

function openAddress(view: WordWriting): void {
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
      // One's own country matters only when it is compared with that of the recipient.
      when: ({ country }) => country === '2',
    },
    {
      id: 'local',
      label: tr('In the order of the country to which the letter goes'),
      kind: 'switch',
      value: true,
    },
  ];
  openForm(view, tr('Address Block'), [{ fields }], values => {
    // These defaults repeat what the fields preset, for values that don't come back from the form.
    // Change both together.
    const { name = names[0][0], company = true, country = '2', home = '', local = true } = values;
    const lines = [
      String(name),
      ...(company ? ['<<_COMPANY_>>'] : []),
      '<<_STREET1_>>',
      '<<_STREET2_>>',
      '<<_CITY_>><<, _STATE_>><< _POSTAL_>>',
      '<<_COUNTRY_>>',
    ];
    // Without a number for the language the switch is left out, as the last entry below shows.
    const language = languageNumber(view.session.document.model.defaultLanguage);
    // Each entry is a switch with its value, joined by blanks. With country '1', no home, the
    // local order on and language 1033, the code ends in `\c 1 \d \l 1033`.
    const code = [
      `ADDRESSBLOCK \\f "${lines.join('\n')}" \\c ${country}`,
      ...(home ? [`\\e "${home}"`] : []),
      ...(local ? ['\\d'] : []),
      ...(language ? [`\\l ${language}`] : []),
    ];
    addField(view, tr('Address Block'), code.join(' '));
  });
}

function openGreeting(view: WordWriting): void {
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
      isWide: true,
    },
  ];
  openForm(view, tr('Greeting Line'), [{ fields }], values => {
    const {
      before = tr('Dear'),
      name = names[3][0],
      after = ',',
      unknown = tr('Dear Sir or Madam,'),
    } = values;
    // With the presets this gives `<<_BEFORE_ Dear >><<_TITLE0_ >><<_LAST0_>><<_AFTER_ ,>>`. The
    // blank after the greeting stands inside its brackets.
    const pattern = `<<_BEFORE_ ${before} >>${name}<<_AFTER_ ${after}>>`;
    addField(view, tr('Greeting Line'), `GREETINGLINE \\f "${pattern}" \\e "${unknown}"`);
  });
}

async function openRule(view: WordWriting, { label, compares, fields, code }: MergeRule): Promise<void> {
  // The cursor is made when the rule is added, not when the form opens, so it stands at the record
  // that shows by then. It is undefined while no list is read.
  const add = (written: string) => {
    view.edit(tr('Insert Rule'), insertMergeRule(written, view.merge.cursor()));
    view.merge.refresh();
  };
  // A rule without fields has nothing to ask and goes into the text at once.
  if (!fields) {
    add(code({}, []));
    return;
  }
  // Only rules that compare need the columns. The others get an empty list and so work before any
  // recipients are chosen.
  const columns = compares ? await columnsOf(view) : [];
  // The menu's label ends in an ellipsis because a form follows; the form's title drops it.
  openForm(view, label.replace(/…$/, ''), [{ fields: fields(columns) }], values =>
    add(code(values, columns)),
  );
}

const sized = (list: readonly { readonly id: string; readonly name: string }[]): FormField =>
  choice(
    'size',
    tr('Size'),
    list.map(({ id, name }) => [id, name] as const),
  );

/** What people buy where they live comes first. */
function usualFirst<Size extends { readonly name: string }>(sizes: readonly Size[]): readonly Size[] {
  // Where Letter paper is used, names with "mm" give true !== true and go last; elsewhere they
  // give true !== false and come first. Within both groups the order stays.
  const isUsual = ({ name }: Size) => name.includes('mm') !== usesLetterPaper(region());
  return [...sizes.filter(isUsual), ...sizes.filter(size => !isUsual(size))];
}

function openLabels(view: WordWriting): void {
  const labels = usualFirst(labelSheets);
  // Which cell of the sheet gets the one label, counted from 1. No upper limit is set here.
  const place = (id: 'row' | 'column', label: string): FormField => ({
    id,
    label,
    kind: 'number',
    value: 1,
    least: 1,
    when: ({ shown }) => shown === 'one',
  });
  const fields = [
    sized(labels),
    longText('text', tr('Address')),
    choice('shown', tr('Print'), [
      ['all', tr('All labels')],
      ['one', tr('One label')],
    ]),
    place('row', tr('Row')),
    place('column', tr('Column ¦of cells')),
  ];
  openForm(
    view,
    tr('Labels ¦for letters'),
    [{ fields }],
    ({ size, text = '', shown, row = 1, column = 1 }) => {
      // Leaves a header or another story first, so that the labels are applied with the body open.
      if (!view.stories.isBody) view.stories.close();
      // Row and column are passed for a single label only: spreading false adds nothing to the
      // object.
      view.apply({
        op: 'insert_labels',
        sheet: String(size ?? labels[0]!.id),
        text: String(text),
        ...(shown === 'one' && { row: Number(row), column: Number(column) }),
      });
    },
  );
}

function openEnvelope(view: WordWriting): void {
  const sizes = usualFirst(envelopeSizes);
  const fields = [
    longText('to', tr('Delivery address')),
    longText('from', tr('Return address')),
    sized(sizes),
  ];
  // The size falls back to the first of the sorted list, which is also the one the field presets.
  openForm(view, tr('Envelopes'), [{ fields }], ({ to = '', from = '', size = sizes[0]!.id }) => {
    if (!view.stories.isBody) view.stories.close();
    view.apply({ op: 'insert_envelope', to: String(to), from: String(from), size: String(size) });
  });
}

async function editRecipients(view: WordWriting): Promise<void> {
  const { merge } = view;
  // Either leaves a list behind or throws, which is what lets merge.list be used below without a
  // check.
  await merge.freshList();
  // Wrapped in a function because choosePeople works on private fields of merge and would lose its
  // object if it were passed bare.
  const take: typeof merge.choosePeople = (...chosen) => merge.choosePeople(...chosen);
  view.openDialog(() =>
    createElement(RecipientsDialog, { view, list: merge.list!, records: merge.records, take }),
  );
}

/**
 * What each row is given in now and run. The type Row is derived from this result, so a fact added
 * here reaches the rows without further typing.
 */
function mergeFacts(view: WordWriting) {
  const { merge } = view;
  return { view, merge, hasList: merge.hasList, enabled: view.mayEdit };
}

type Row = CommandRow<ReturnType<typeof mergeFacts>>;

const start = (kind: 'letters' | 'directory', label: string): Row => ({
  id: `mailings.${kind}`,
  label,
  // 'letters' is also the kind of a document that isn't merged, so it is checked only when there
  // is a list. A directory has been chosen on purpose and needs none.
  now: ({ merge, hasList }) => ({ checked: merge.kind === kind && (hasList || kind !== 'letters') }),
  run({ merge }) {
    merge.kind = kind;
  },
});

/**
 * Makes a row that moves to another record. The function may give a place outside the records,
 * such as -1 before the first; now then disables the row.
 */
const go = (id: string, label: string, icon: string, to: (shown: number, count: number) => number): Row => {
  const target = ({ shown, records }: WordWriting['merge']) => to(shown, records.length);
  return {
    id: `mailings.${id}`,
    label,
    icon,
    now({ merge, hasList }) {
      // A letter that was opened knows how many there are once somebody asks for one.
      if (!merge.list) return { enabled: hasList };
      const at = target(merge);
      // With five records and the last one showing, next gives 5, which is too high, and last
      // gives 4, which shows already: both are disabled. Without records last gives -1.
      return { enabled: hasList && at >= 0 && at < merge.records.length && at !== merge.shown };
    },
    async run({ merge }) {
      // The list comes first, because the target depends on it: while it is unread there are no
      // records, and last would come out as -1. Reading it also sets the record that was saved as
      // showing.
      await merge.needList();
      await merge.go(target(merge));
    },
  };
};

export const mailingCommands = commandTable(mergeFacts, [
  start('letters', tr('Letters')),
  start('directory', tr('Directory')),
  {
    id: 'mailings.none',
    label: tr('Normal Word Document'),
    // The counterpart of the two rows above: without a list and with the kind at 'letters', this
    // is the one that is checked.
    now: ({ merge, hasList }) => ({ checked: !hasList && merge.kind === 'letters' }),
    run: ({ merge }) => merge.end(),
  },
  {
    id: 'mailings.recipients',
    label: tr('Select Recipients…'),
    icon: 'PeopleAdd',
    run: ({ merge }) => merge.choose(),
  },
  {
    id: 'mailings.edit',
    label: tr('Edit Recipient List…'),
    icon: 'PeopleEdit',
    now: ({ enabled, hasList }) => ({ enabled: enabled && hasList }),
    run: ({ view }) => editRecipients(view),
  },
  {
    id: 'mailings.columns',
    label: tr('Merge Field'),
    // Only reads the list that the document names, so that the column rows have names to show. It
    // does nothing when a list is there already or none is named.
    run: ({ merge }) => merge.findList(),
  },
  ...Array.from({ length: listedColumns }, columnRow),
  {
    id: 'mailings.field',
    label: tr('Insert Merge Field…'),
    icon: 'TextboxMore',
    run: ({ view }) => openFields(view),
  },
  {
    id: 'mailings.address',
    label: tr('Address Block…'),
    icon: 'ContactCard',
    run: ({ view }) => openAddress(view),
  },
  {
    id: 'mailings.greeting',
    label: tr('Greeting Line…'),
    icon: 'HandWave',
    run: ({ view }) => openGreeting(view),
  },
  {
    id: 'mailings.match',
    label: tr('Match Fields…'),
    icon: 'ArrowSwap',
    run: ({ view }) => openMatch(view),
  },
  ...mergeRules.map(
    (rule): Row => ({
      id: `mailings.rule.${rule.id}`,
      label: rule.label,
      run: ({ view }) => openRule(view, rule),
    }),
  ),
  {
    id: 'mailings.preview',
    label: tr('Preview Results'),
    icon: 'DocumentSearch',
    now: ({ merge }) => ({ checked: merge.isPreviewed }),
    // Turning it on reads the list afresh; turning it off lets the fields show their names.
    run: ({ merge }) => merge.preview(!merge.isPreviewed),
  },
  go('first', tr('First Record'), 'Previous', () => 0),
  go('previous', tr('Previous Record'), 'ChevronLeft', shown => shown - 1),
  {
    id: 'mailings.record',
    label: tr('Record'),
    // A display and no command, hence never enabled and with an empty run. Records count from 0
    // inside and from 1 here: shown at 2 of 12 reads "3 / 12".
    now: ({ merge }) => ({
      enabled: false,
      label: merge.records.length > 0 ? `${merge.shown + 1} / ${merge.records.length}` : '–',
    }),
    run: () => {},
  },
  go('next', tr('Next Record'), 'ChevronRight', shown => shown + 1),
  go('last', tr('Last Record'), 'Next', (_shown, count) => count - 1),
  {
    id: 'mailings.finish',
    label: tr('Edit Individual Documents…'),
    icon: 'DocumentEdit',
    run: ({ view }) => openFinish(view, 'document'),
  },
  {
    id: 'mailings.print',
    label: tr('Print Documents…'),
    icon: 'Print',
    run: ({ view }) => openFinish(view, 'printer'),
  },
  { id: 'mailings.labels', label: tr('Labels…'), icon: 'TableSimple', run: ({ view }) => openLabels(view) },
  {
    id: 'mailings.updateLabels',
    label: tr('Update Labels'),
    run: ({ view, merge }) => {
      view.apply({ op: 'update_labels' });
      // Comes after the change, so that the labels as they are now show the record of the preview.
      merge.refresh();
    },
  },
  { id: 'mailings.envelope', label: tr('Envelopes…'), icon: 'Mail', run: ({ view }) => openEnvelope(view) },
]);
