// What an edit of a theme's look may hold, for the tables of edits of all engines.
import { fromBase64 } from '#core/bytes/base64.ts';
import { record } from '#core/checks/list-checks.ts';
import { must, optional, optionalString } from '#core/checks/value-checks.ts';
import type { ThemeChange } from './theme-part.ts';
import { themeColorSlots } from './theme-scheme.ts';
import type { ThemeLook } from './write-theme.ts';

const color = optional(must(value => /^#?[0-9A-Fa-f]{6}$/.test(String(value)), 'must be #RRGGBB'));

export const themeLookFields = {
  colorSchemeName: optionalString,
  colors: optional(record(Object.fromEntries(themeColorSlots.map(slot => [slot, color])))),
  fontSchemeName: optionalString,
  fonts: optional(record({ heading: optionalString, body: optionalString })),
  family: optional(
    record({
      id: must(value => /^\{[0-9A-F-]{36}\}$/i.test(String(value)), 'must be a GUID in braces'),
      variant: must(
        value => Number.isInteger(value) && Number(value) >= 0 && Number(value) < 256,
        'must be a number below 256',
      ),
    }),
  ),
};

/** As plain records name a change of a document's theme. */
export interface ThemeFields extends ThemeLook {
  readonly themeName?: string;
  /** A theme file, or any document with a theme, base64. */
  readonly themeFile?: string;
}

export const themeFields = {
  ...themeLookFields,
  themeName: optionalString,
  themeFile: optionalString,
};

export const themeChange = ({ themeFile, ...change }: ThemeFields): ThemeChange => ({
  ...change,
  ...(themeFile !== undefined && { file: fromBase64(themeFile) }),
});
