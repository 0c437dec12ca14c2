// What holds for all documents: how the window looks, who works in it, and how things are written and measured.
import { useEffect, useState } from 'react';
import { kestro } from '#bridge/kestro.ts';
import type { FormField, FormGroup, FormValues } from '#pages/shared/dialogs/forms/form.ts';
import { FormPane } from '#pages/shared/dialogs/forms/form-pane.tsx';
import { type LengthUnit, regionalUnit } from '#pages/shared/lengths.ts';
import type { SettingsSection } from '#pages/shared/settings/settings-section.ts';
import { readyWriting, setWriting, writing } from '#pages/shared/settings/writing.ts';
import { useStore } from '#pages/shared/store.ts';
import { readyUserName, setUserName, userName } from '#pages/shared/user-name.ts';
import { useWorkbench } from '#pages/workbench/frame/use-workbench.ts';
import { autoSaves, setAutoSave } from '#pages/workbench/state/auto-save.ts';
import type { Appearance } from '#shared/channels/window.ts';
import type { Writing } from '#shared/channels/writing.ts';
import { IPC } from '#shared/channels.ts';
import { textLanguage, tr } from '#types/tr.ts';
import { formulaLanguages } from '#xlsx/formula/localized/names.ts';

export const generalSection: SettingsSection = {
  id: 'general',
  title: tr('General ¦settings'),
  icon: 'Settings',
  body: General,
};

const regions =
  'ar-EG cs-CZ da-DK de-AT de-CH de-DE el-GR en-AU en-CA en-GB en-IE en-IN en-NZ en-US en-ZA es-ES es-MX fi-FI fr-CA fr-CH fr-FR he-IL hu-HU id-ID it-IT ja-JP ko-KR nb-NO nl-BE nl-NL pl-PL pt-BR pt-PT ro-RO ru-RU sv-SE th-TH tr-TR uk-UA vi-VN zh-CN zh-TW'.split(
    ' ',
  );

function General() {
  const workbench = useWorkbench();
  const appearance = useStore(workbench.appearance);
  const written = useStore(writing);
  const autoSave = useStore(autoSaves);
  const [name, setName] = useState(userName());
  const [fetchFonts, setFetchFonts] = useState(true);
  useEffect(() => {
    kestro().request(IPC.fetchesFonts, undefined).then(setFetchFonts, console.error);
    void Promise.all([readyUserName(), readyWriting()]).then(() => setName(userName()));
  }, []);
  const take = async (changed: FormValues) => {
    const { appearance: look, name: typed, autoSave: saves, fetchFonts: fetches, ...others } = changed;
    if (fetches !== undefined) {
      await kestro().request(IPC.setFetchesFonts, fetches === true);
      setFetchFonts(fetches === true);
    }
    if (saves !== undefined) await setAutoSave(saves === true);
    if (look !== undefined) await kestro().request(IPC.setAppearance, { appearance: look as Appearance });
    if (typed !== undefined) {
      await setUserName(String(typed));
      setName(userName());
    }
    if (Object.keys(others).length > 0) await setWriting({ ...written, ...(others as Partial<Writing>) });
  };
  return (
    <FormPane
      groups={[
        ...windowGroups(appearance, name),
        languageGroup(written.uiLocale ?? ''),
        spellingGroup(written.marksMistakes !== false),
        savingGroup(autoSave),
        fontsGroup(fetchFonts),
        ...writingGroups(written),
      ]}
      take={changed => void take(changed).catch(error => workbench.questions.showError(error))}
    />
  );
}

const windowGroups = (appearance: Appearance, name: string): readonly FormGroup[] => [
  {
    label: tr('Appearance'),
    fields: [
      choice('appearance', tr('Colors of the window'), appearance, [
        ['system', tr('Same as System')],
        ['light', tr('Light')],
        ['dark', tr('Dark')],
      ]),
    ],
  },
  {
    label: tr('Your Name'),
    fields: [
      {
        id: 'name',
        label: tr('Stands beside your changes and comments'),
        kind: 'text',
        value: name,
        optional: true,
      },
    ],
  },
];

const languageGroup = (uiLocale: string): FormGroup => ({
  label: tr('Language'),
  fields: [
    choice('uiLocale', tr('Menus and messages are, from the next start on, in'), uiLocale, [
      ['', tr('Same as System')],
      // Each in its own language, for who can't read the present one.
      ['en', 'English'],
      ['de', 'Deutsch'],
    ]),
  ],
});

const spellingGroup = (marksMistakes: boolean): FormGroup => ({
  label: tr('Spelling'),
  fields: [
    {
      id: 'marksMistakes',
      label: tr('Check spelling as you type'),
      kind: 'switch',
      value: marksMistakes,
    },
  ],
});

const savingGroup = (autoSave: boolean): FormGroup => ({
  label: tr('Saving'),
  fields: [
    {
      id: 'autoSave',
      label: tr('AutoSave: documents with a file are saved a few seconds after each change'),
      kind: 'switch',
      value: autoSave,
    },
  ],
});

const fontsGroup = (fetchFonts: boolean): FormGroup => ({
  label: tr('Fonts'),
  fields: [
    {
      id: 'fetchFonts',
      label: tr('Load fonts that are missing here from a public service, which gets to know their names'),
      kind: 'switch',
      value: fetchFonts,
    },
  ],
});

function writingGroups({
  region = '',
  formulaLanguage = textLanguage(),
  lengthUnit,
}: Writing): readonly FormGroup[] {
  const names = new Intl.DisplayNames(textLanguage(), { type: 'language' });
  const named = (tag: string) => [tag, names.of(tag) ?? tag] as const;
  const listed = region && !regions.includes(region) ? [region, ...regions] : regions;
  const locale = region || navigator.language;
  const units: Readonly<Record<LengthUnit, string>> = { cm: tr('Centimeters'), in: tr('Inches') };
  const date = new Date(2026, 11, 31).toLocaleDateString(locale);
  return [
    {
      label: tr('Region'),
      fields: [
        choice('region', tr('Numbers and dates are written as in'), region, [
          ['', tr('The system’s region')],
          ...listed.map(named),
        ]),
        {
          id: 'sample',
          label: tr('Example'),
          kind: 'fact',
          value: `${(1234.5).toLocaleString(locale)} · ${date}`,
        },
        choice('lengthUnit', tr('Lengths are measured in'), lengthUnit ?? '', [
          ['', tr('The region’s unit ({unit})', { unit: units[regionalUnit(locale)] })],
          ...Object.entries(units),
        ]),
      ],
    },
    {
      label: tr('Formulas'),
      fields: [
        choice(
          'formulaLanguage',
          tr('Functions have their names in'),
          formulaLanguage,
          formulaLanguages.map(named),
        ),
      ],
    },
  ];
}

const choice = (
  id: string,
  label: string,
  value: string,
  choices: readonly (readonly [value: string, label: string])[],
): FormField => ({
  id,
  label,
  kind: 'choice',
  value,
  choices: choices.map(([each, name]) => ({ value: each, label: name })),
});
