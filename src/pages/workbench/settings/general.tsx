// What holds for all documents: how the window looks, who works in it, and how things are written and measured.
import type { FormField, FormGroup } from '#pages/shared/dialogs/forms/form.ts';
import { FormPane } from '#pages/shared/dialogs/forms/form-pane.tsx';
import { regionalUnit } from '#pages/shared/settings/lengths.ts';
import { changeSettings, region, settings } from '#pages/shared/settings/settings.ts';
import type { SettingsSection } from '#pages/shared/settings/settings-section.ts';
import { useStore } from '#pages/shared/store.ts';
import { useWorkbench } from '#pages/workbench/frame/use-workbench.ts';
import { type SettingId, type Settings, settingKinds } from '#shared/settings.ts';
import { textLanguage, tr } from '#types/tr.ts';
import { formulaLanguages } from '#xlsx/formula/localized/names.ts';

export const generalSection: SettingsSection = {
  id: 'general',
  title: tr('General ¦settings'),
  icon: 'Settings',
  body: General,
};

/**
 * Offered in this order. The names are made from the tags when the form is drawn.
 */
const regions =
  'ar-EG cs-CZ da-DK de-AT de-CH de-DE el-GR en-AU en-CA en-GB en-IE en-IN en-NZ en-US en-ZA es-ES es-MX fi-FI fr-CA fr-CH fr-FR he-IL hu-HU id-ID it-IT ja-JP ko-KR nb-NO nl-BE nl-NL pl-PL pt-BR pt-PT ro-RO ru-RU sv-SE th-TH tr-TR uk-UA vi-VN zh-CN zh-TW'.split(
    ' ',
  );

/**
 * Only what was changed is handed on. If that fails, the error is shown to the person.
 */
function General() {
  const workbench = useWorkbench();
  const current = useStore(settings);
  return (
    <FormPane
      groups={groupsOf(current)}
      take={changed => void changeSettings(changed).catch(error => workbench.questions.showError(error))}
    />
  );
}

/** Settings with the same heading stand together. */
function groupsOf(current: Settings): readonly FormGroup[] {
  // The order in `settingKinds` is the order on the page: groups stand where their first member
  // does, and members keep their order within.
  const ids = Object.keys(settingKinds) as readonly SettingId[];
  const groups = Map.groupBy(ids, id => settingKinds[id].group);
  // The example stands right below the region, as it shows what that choice does.
  return [...groups].map(([label, members]) => ({
    label,
    fields: members.flatMap(id =>
      id === 'region' ? [fieldOf(id, current), sample()] : [fieldOf(id, current)],
    ),
  }));
}

function fieldOf(id: SettingId, current: Settings): FormField {
  const kind = settingKinds[id];
  const value = current[id];
  const field = { id, label: kind.label };
  // The current value decides first: a boolean becomes a switch. Of the others, those without
  // choices become text that may stay empty, and the rest become lists.
  if (typeof value === 'boolean') return { ...field, kind: 'switch', value };
  if (!('choices' in kind)) return { ...field, kind: 'text', value: value ?? '', optional: true };
  const choices = choicesHere[id]?.(current) ?? kind.choices;
  // What the list shows when nothing is set. An empty value picks the entry for the system or
  // region, but formula languages have no such entry, so the language of the texts is taken.
  const usual = id === 'formulaLanguage' ? textLanguage() : '';
  return {
    ...field,
    kind: 'choice',
    value: value ?? usual,
    choices: choices.map(([each, name]) => ({ value: each, label: name })),
  };
}

type Choices = readonly (readonly [value: string, name: string])[];

/**
 * Names are written in the language of the interface; a tag without a name stands for itself.
 */
const named = (tag: string) =>
  [tag, new Intl.DisplayNames(textLanguage(), { type: 'language' }).of(tag) ?? tag] as const;

/** Choices that go by the languages of this system, or by other settings. */
const choicesHere: Partial<Record<SettingId, (current: Settings) => Choices>> = {
  region: ({ region: chosen }) => {
    // A region that was set but isn't in the list is put first, so that the field can still show
    // it.
    const listed = chosen && !regions.includes(chosen) ? [chosen, ...regions] : regions;
    return [['', tr('The system’s region')], ...listed.map(named)];
  },
  lengthUnit: () => {
    const units = { cm: tr('Centimeters'), in: tr('Inches') };
    // The usual entry names the unit that it currently stands for.
    const usual = tr('The region’s unit ({unit})', { unit: units[regionalUnit(region())] });
    return [['', usual], ...Object.entries(units)];
  },
  formulaLanguage: () => formulaLanguages.map(named),
};

function sample(): FormField {
  // Months count from 0, so this is December 31. As 31 can't be a month, the order of day and
  // month is plain to see.
  const date = new Date(2026, 11, 31).toLocaleDateString(region());
  // The number is large enough for a thousands separator and has a decimal: `1,234.5` for en-US,
  // `1.234,5` for de-DE.
  const value = `${(1234.5).toLocaleString(region())} · ${date}`;
  return { id: 'sample', label: tr('Example'), kind: 'fact', value };
}
