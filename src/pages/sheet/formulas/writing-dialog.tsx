// Asks for the region whose numbers and dates are typed, and for the language of functions.
import { Field, Select } from '@fluentui/react-components';
import { useState } from 'react';
import { AskedDialog } from '#pages/shared/dialogs/asked-dialog.tsx';
import type { SheetView } from '#pages/sheet/view/sheet-view.ts';
import type { Writing } from '#shared/channels/writing.ts';
import { tr } from '#types/tr.ts';
import { formulaLanguages } from '#xlsx/formula/localized/names.ts';
import { setWriting, writing } from './writing.ts';

const regions =
  'ar-EG cs-CZ da-DK de-AT de-CH de-DE el-GR en-AU en-CA en-GB en-IE en-IN en-NZ en-US en-ZA es-ES es-MX fi-FI fr-CA fr-CH fr-FR he-IL hu-HU id-ID it-IT ja-JP ko-KR nb-NO nl-BE nl-NL pl-PL pt-BR pt-PT ro-RO ru-RU sv-SE th-TH tr-TR uk-UA vi-VN zh-CN zh-TW'.split(
    ' ',
  );

export function openWritingDialog(view: SheetView): void {
  view.openDialog(() => <WritingDialog view={view} />);
}

function WritingDialog({ view }: { readonly view: SheetView }) {
  // A working copy: choices change only this state and the sample until the person agrees.
  const [chosen, choose] = useState<Writing>(writing.state());
  // An empty region stands for the system's own, and a missing language for English. On agreeing,
  // English is stored as an empty text again.
  const { region = '', formulaLanguage = 'en' } = chosen;
  // With no locale given, the languages are named in the browser's default one.
  const names = new Intl.DisplayNames(undefined, { type: 'language' });
  const sample = (tag: string) => {
    // An empty tag must be replaced, because `toLocaleString` throws a RangeError for it.
    const locale = tag || navigator.language;
    // Months count from 0, so 11 is December. Day 31 can't be mistaken for a month, which makes
    // the order of the parts plain.
    const date = new Date(2026, 11, 31).toLocaleDateString(locale);
    // The number shows both the grouping and the decimal sign: en-US gives 1,234.5 and 12/31/2026,
    // de-DE gives 1.234,5 and 31.12.2026.
    return `${(1234.5).toLocaleString(locale)} · ${date}`;
  };
  // A stored region that isn't among the known ones is put first, or the field would have no
  // option for its value. The empty one has its own option already.
  const listed = region && !regions.includes(region) ? [region, ...regions] : regions;
  return (
    <AskedDialog
      view={view}
      title={tr('Region and Language')}
      width={420}
      agree={() => setWriting({ region, formulaLanguage: formulaLanguage === 'en' ? '' : formulaLanguage })}
    >
      <Field label={tr('Numbers and dates are written as in')} hint={sample(region)}>
        <Select value={region} onChange={(_, { value }) => choose({ ...chosen, region: value })}>
          <option value="">{tr('The system’s region')}</option>
          {listed.map(tag => (
            <option key={tag} value={tag}>
              {names.of(tag)}
            </option>
          ))}
        </Select>
      </Field>
      <Field label={tr('Functions have their names in')}>
        <Select
          value={formulaLanguage}
          onChange={(_, { value }) => choose({ ...chosen, formulaLanguage: value })}
        >
          {formulaLanguages.map(tag => (
            <option key={tag} value={tag}>
              {names.of(tag)}
            </option>
          ))}
        </Select>
      </Field>
    </AskedDialog>
  );
}
