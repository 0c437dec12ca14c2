// File ▸ Properties: what a document says of itself, for Word documents, workbooks and presentations alike.

import type { CoreText } from '#core/document-properties/core-properties.ts';
import type { CustomEdit, CustomProperty } from '#core/document-properties/custom-properties.ts';
import type { SummaryProperties } from '#core/document-properties/extended-properties.ts';
import type {
  DocumentProperties,
  DocumentPropertiesEdit,
} from '#core/document-properties/package-properties.ts';
import { region } from '#pages/shared/settings/settings.ts';
import { tr } from '#types/tr.ts';
import { shownProperty, storedProperty } from './custom-values.ts';
import type { FormField, FormTab, FormValues } from './forms/form.ts';
import { type OpeningView, openForm } from './forms/open-form.ts';

/**
 * Each id serves twice: as the key under which `core` holds the value and as the id of its field,
 * so that `editOf` can send a change back under the same key. `description` isn't among them, as
 * it is drawn with several lines; `summaryFields` and `editOf` both add it themselves.
 */
const coreTexts: readonly (readonly [CoreText, string])[] = [
  ['title', tr('Title')],
  ['subject', tr('Subject')],
  ['author', tr('Author')],
  ['category', tr('Category')],
  ['keywords', tr('Keywords')],
  ['contentStatus', tr('Status')],
];
/**
 * The same pairing for `summary`. These ids share one form with those of `coreTexts`, so an id may
 * stand in only one of the two lists.
 */
const summaryTexts: readonly (readonly [keyof SummaryProperties, string])[] = [
  ['manager', tr('Manager')],
  ['company', tr('Company')],
  ['hyperlinkBase', tr('Hyperlink base')],
];

/** How people know the kinds of values, by their stored types. */
const valueKinds = [
  { value: 'lpwstr', label: tr('Text') },
  { value: 'r8', label: tr('Number') },
  { value: 'filetime', label: tr('Date') },
  { value: 'bool', label: tr('Yes or no') },
];

/** `facts` are what only this kind of document can tell, such as its count of pages. Without `take`, all is only told. */
export function openDocumentProperties(
  view: OpeningView,
  properties: DocumentProperties,
  facts: readonly (readonly [label: string, value: string])[],
  take?: (edit: DocumentPropertiesEdit) => unknown,
): void {
  // Ids must differ across all tabs. Core and summary fields have bare ids, the others a prefix
  // with a space, so a custom property called `title` becomes `custom title` and doesn't meet the
  // core one.
  const all: readonly FormTab[] = [
    { label: tr('Summary'), groups: [{ fields: summaryFields(properties) }] },
    { label: tr('Statistics'), groups: [{ fields: statistics(properties, facts) }] },
    { label: tr('Custom'), groups: customGroups(properties.custom) },
  ];
  // `told` gives an empty list for a tab without content, and `flatMap` then drops that tab.
  openForm(view, tr('Properties'), take ? all : all.flatMap(told), changed => {
    // A changed form can still leave nothing to store, such as a new value typed without a name.
    // `take` isn't called then.
    const edit = editOf(properties, changed);
    return Object.keys(edit).length > 0 ? take?.(edit) : undefined;
  });
}

/** The tab with what it says as facts; nothing for one that says nothing. */
function told({ label, groups }: FormTab): readonly FormTab[] {
  // The `new ` fields must be left out by their ids: `new kind` begins as `lpwstr`, so the test
  // for empty values alone would show it as a fact. A custom property named `new x` stays, since
  // its id begins with `custom `.
  const fields = groups
    .flatMap(group => group.fields)
    .filter(({ id, value }) => value !== '' && !id.startsWith('new '))
    .map(
      ({ id, label: name, value }): FormField => ({ id, label: name, kind: 'fact', value: String(value) }),
    );
  // The groups are merged into one without a label, so the headings of the Custom tab don't appear
  // here.
  return fields.length > 0 ? [{ label, groups: [{ fields }] }] : [];
}

/**
 * `optional` lets an emptied field be read as an empty text instead of being refused. Clearing a
 * title and deleting a custom property both depend on that.
 */
const textField = (id: string, label: string, value: string): FormField => ({
  id,
  label,
  kind: 'text',
  value,
  optional: true,
});

const summaryFields = ({ core, summary }: DocumentProperties): readonly FormField[] => [
  ...coreTexts.map(([id, label]) => textField(id, label, core[id])),
  ...summaryTexts.map(([id, label]) => textField(id, label, summary[id])),
  {
    id: 'description',
    label: tr('Comments'),
    kind: 'text',
    value: core.description,
    optional: true,
    lines: 3,
  },
];

/**
 * Facts without a value are dropped, so a document that was never printed has no such row. A
 * revision of 0 counts as none.
 */
function statistics(
  { core }: DocumentProperties,
  facts: readonly (readonly [string, string])[],
): readonly FormField[] {
  const time = (date: Date | undefined) => date?.toLocaleString(region()) ?? '';
  const known = [
    ...facts,
    [tr('Created'), time(core.created)],
    [tr('Changed'), time(core.modified)],
    [tr('Changed by'), core.lastModifiedBy],
    [tr('Printed'), time(core.lastPrinted)],
    [tr('Saved so often'), core.revision ? String(core.revision) : ''],
  ] as const;
  // The id is made from the label, so labels must differ, also between `facts` and the rows added
  // here. Two alike would share one text in the form.
  return known
    .filter(([, value]) => value !== '')
    .map(([label, value]) => ({ id: `fact ${label}`, label, kind: 'fact', value }));
}

/** A property whose text is taken out goes. */
const customGroups = (custom: readonly CustomProperty[]) => [
  {
    ...(custom.length > 0 && { label: tr('Properties of this document') }),
    fields: custom.map(({ name, kind, value }) =>
      textField(`custom ${name}`, name, shownProperty(kind, value, region())),
    ),
  },
  {
    label: tr('New property'),
    fields: [
      textField('new name', tr('Name'), ''),
      { id: 'new kind', label: tr('Kind'), kind: 'choice', value: 'lpwstr', choices: valueKinds },
      textField('new value', tr('Value'), ''),
    ] satisfies readonly FormField[],
  },
];

/** Only what was changed, so that everything else stays as it is written. */
function editOf({ custom }: DocumentProperties, changed: FormValues): DocumentPropertiesEdit {
  // Both lists name what may go into each part; an id that is in neither, such as `custom x`, is
  // left to `customEdit`.
  const core = picked(changed, [...coreTexts.map(([id]) => id), 'description']);
  const summary = picked(
    changed,
    summaryTexts.map(([id]) => id),
  );
  // `customEdit` gives both lists even when they are empty, so their lengths decide whether
  // `custom` belongs in the edit.
  const own = customEdit(custom, changed);
  return {
    ...(core && { core }),
    ...(summary && { summary }),
    ...((own.set?.length || own.delete?.length) && { custom: own }),
  };
}

/**
 * Asks whether the id is there, not whether its text is filled: a cleared title arrives as an
 * empty text and must be passed on. Without a match the result is undefined, so that `editOf`
 * leaves the whole part out.
 */
function picked(changed: FormValues, ids: readonly string[]): Record<string, string> | undefined {
  const found = ids.filter(id => id in changed);
  return found.length > 0 ? Object.fromEntries(found.map(id => [id, String(changed[id])])) : undefined;
}

/**
 * Sorts touched properties by their new text. If A was emptied and B now says 5, `delete` holds
 * the name A and `set` holds B with its old kind and the converted value.
 */
function customEdit(custom: readonly CustomProperty[], changed: FormValues): CustomEdit {
  const touched = custom.filter(({ name }) => `custom ${name}` in changed);
  const textOf = ({ name }: CustomProperty) => String(changed[`custom ${name}`]);
  const kept = touched.filter(property => textOf(property) !== '');
  const set = kept.map(property => ({
    ...property,
    value: storedProperty(property.kind, textOf(property), region()),
  }));
  // An untouched field isn't in `changed`, so the defaults must match what `customGroups` shows at
  // first. Who leaves the kind at Text gets `lpwstr` from here.
  const { 'new name': name = '', 'new kind': kind = 'lpwstr', 'new value': value = '' } = changed;
  const added = {
    name: String(name),
    kind: String(kind),
    value: storedProperty(String(kind), String(value), region()),
  };
  // The name decides whether there is a new property. One of blanks alone counts as empty, because
  // `readValue` trims texts.
  return {
    set: name === '' ? set : [...set, added],
    delete: touched.filter(property => !kept.includes(property)).map(property => property.name),
  };
}
