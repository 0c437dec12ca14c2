// Asks what slides show at their edge: the date, their number, and a text.
import { Button, Checkbox, Field, Input, Radio, RadioGroup, Select } from '@fluentui/react-components';
import { useState } from 'react';
import { dateFieldText, dateFieldTypes } from '#formats/dates/date-field-text.ts';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import { languageChoices } from '#pages/shared/dialogs/language-choices.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import { tr } from '#types/tr.ts';
import { type FooterDate, type Footers, footersOf, todaysDate, writeFooters } from './footers.ts';

export function openFooterDialog(view: SlidesView): void {
  const { slide } = view;
  if (slide) view.openDialog(() => <FooterDialog view={view} before={footersOf(slide)} />);
}

function FooterDialog({ view, before }: { readonly view: SlidesView; readonly before: Footers }) {
  const [shown, setShown] = useState(before);
  const change = (next: Partial<Footers>) => setShown({ ...shown, ...next });
  const all = view.deck.slides.map(({ index }) => index);
  const apply = (slides: readonly number[]) => () => writeFooters(view, slides, shown);
  const applyToAll = () => {
    view.openDialog(undefined);
    apply(all)();
  };
  const hasDate = shown.date !== undefined;
  return (
    <AskedDialog
      view={view}
      title={tr('Header and Footer')}
      width={420}
      agree={apply(view.slideSelection)}
      others={<Button onClick={applyToAll}>{tr('Apply to All')}</Button>}
    >
      <Checkbox
        label={tr('Date')}
        checked={hasDate}
        onChange={(_, { checked }) => change({ date: checked ? todaysDate : undefined })}
      />
      {shown.date && (
        <RadioGroup
          value={shown.date.updates ? 'updates' : 'fixed'}
          onChange={(_, { value }) =>
            change({ date: value === 'updates' ? todaysDate : { updates: false, text: '' } })
          }
        >
          <Radio value="updates" label={tr('Today’s Date')} />
          <Radio value="fixed" label={tr('Fixed')} />
        </RadioGroup>
      )}
      {shown.date?.updates && <DateFormat date={shown.date} change={date => change({ date })} />}
      {shown.date?.updates === false && (
        <Field label={tr('Text of the Date')}>
          <Input
            value={shown.date.text}
            onChange={(_, { value }) => change({ date: { updates: false, text: value } })}
          />
        </Field>
      )}
      <Checkbox
        label={tr('Slide Number')}
        checked={shown.number}
        onChange={(_, { checked }) => change({ number: checked === true })}
      />
      <Checkbox
        label={tr('Footer')}
        checked={shown.text !== undefined}
        onChange={(_, { checked }) => change({ text: checked ? '' : undefined })}
      />
      {shown.text !== undefined && (
        <Field label={tr('Text of the Footer')}>
          <Input value={shown.text} onChange={(_, { value }) => change({ text: value })} />
        </Field>
      )}
      <Checkbox
        label={tr('Don’t Show on Title Slides')}
        checked={shown.notOnTitles}
        onChange={(_, { checked }) => change({ notOnTitles: checked === true })}
      />
    </AskedDialog>
  );
}

type UpdatedDate = Extract<FooterDate, { readonly updates: true }>;

function DateFormat({
  date,
  change,
}: {
  readonly date: UpdatedDate;
  readonly change: (date: UpdatedDate) => void;
}) {
  const [languages] = useState(() => languageChoices(date.lang));
  const lang = date.lang ?? languages[0]!.value;
  const types = dateFieldTypes.includes(date.type) ? dateFieldTypes : [date.type, ...dateFieldTypes];
  return (
    <>
      <Field label={tr('Format')}>
        <Select value={date.type} onChange={(_, { value: type }) => change({ ...date, type })}>
          {types.map(type => (
            <option key={type} value={type}>
              {dateFieldText(type, lang, new Date())}
            </option>
          ))}
        </Select>
      </Field>
      <Field label={tr('Language')}>
        <Select value={lang} onChange={(_, { value }) => change({ ...date, lang: value })}>
          {languages.map(({ value, label }) => (
            <option key={value} value={value}>
              {label}
            </option>
          ))}
        </Select>
      </Field>
    </>
  );
}
