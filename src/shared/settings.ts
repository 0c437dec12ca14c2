// The person's settings of the application, one record each: whoever adds one adds it here. The settings page shows it,
// the file keeps it, and pages read it with `setting`.
import { tr } from '#types/tr.ts';

interface Setting<Value> {
  /** A value that a file or a page gives, or the usual one where that can't be. */
  readonly read: (given: unknown) => Value;
  /** The heading below which the settings page has it. */
  readonly group: string;
  readonly label: string;
  /** The values that there are, with their names. Some of the page's own lists depend on other settings. */
  readonly choices?: readonly (readonly [value: string, name: string])[];
}

const flag =
  (usual: boolean) =>
  (given: unknown): boolean =>
    typeof given === 'boolean' ? given : usual;

const oneOf =
  <Value extends string>(...values: readonly Value[]) =>
  (given: unknown): Value | undefined =>
    values.find(value => value === given);

/** Nothing for a text that is no language tag. */
function languageTag(given: unknown): string | undefined {
  try {
    return typeof given === 'string' && given ? Intl.getCanonicalLocales(given)[0] : undefined;
  } catch {
    return undefined;
  }
}

const longestName = 100;

/** As it may stand in a document; nothing when there is none left. */
export const cleanName = (given: unknown): string | undefined =>
  typeof given === 'string'
    ? given
        .replace(/[\p{Cc}\s]+/gu, ' ')
        .trim()
        .slice(0, longestName) || undefined
    : undefined;

export type Appearance = 'system' | 'light' | 'dark';

/** In the order of the settings page. Where a value is missing, the system's or the region's holds. */
export const settingKinds = {
  appearance: {
    read: (given: unknown): Appearance => oneOf('light', 'dark')(given) ?? 'system',
    group: tr('Appearance'),
    label: tr('Colors of the window'),
    choices: [
      ['system', tr('Same as System')],
      ['light', tr('Light')],
      ['dark', tr('Dark')],
    ],
  },
  userName: {
    read: cleanName,
    group: tr('Your Name'),
    label: tr('Stands beside your changes and comments'),
  },
  uiLocale: {
    read: languageTag,
    group: tr('Language'),
    label: tr('Menus and messages are, from the next start on, in'),
    choices: [
      ['', tr('Same as System')],
      // Each in its own language, for who can't read the present one.
      ['en', 'English'],
      ['de', 'Deutsch'],
    ],
  },
  marksMistakes: { read: flag(true), group: tr('Spelling'), label: tr('Check spelling as you type') },
  autoSave: {
    read: flag(false),
    group: tr('Saving'),
    label: tr('AutoSave: documents with a file are saved a few seconds after each change'),
  },
  fetchFonts: {
    read: flag(true),
    group: tr('Fonts'),
    label: tr('Load fonts that are missing here from a public service, which gets to know their names'),
  },
  offersAgent: {
    read: flag(true),
    group: tr('Start Screen'),
    label: tr('Say that an agent can help'),
  },
  region: {
    read: languageTag,
    group: tr('Region'),
    label: tr('Numbers and dates are written as in'),
    choices: [],
  },
  lengthUnit: {
    read: oneOf('cm', 'in'),
    group: tr('Region'),
    label: tr('Lengths are measured in'),
    choices: [],
  },
  formulaLanguage: {
    read: languageTag,
    group: tr('Formulas'),
    label: tr('Functions have their names in'),
    choices: [],
  },
} as const satisfies Readonly<Record<string, Setting<unknown>>>;

export type SettingId = keyof typeof settingKinds;
export type Settings = { readonly [Id in SettingId]: ReturnType<(typeof settingKinds)[Id]['read']> };

const ids = Object.keys(settingKinds) as readonly SettingId[];

/** All settings from what a file holds, field by field. */
export const readSettings = (given: object): Settings => readChange({ ...empty, ...given }) as Settings;

/** Only the settings that a change names. */
export function readChange(given: object): Partial<Settings> {
  const named = ids.filter(id => id in given);
  return Object.fromEntries(named.map(id => [id, settingKinds[id].read(given[id as never])]));
}

const empty = Object.fromEntries(ids.map(id => [id, undefined]));
