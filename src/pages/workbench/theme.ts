// The window's colors: Fluent's themes with a slate blue of their own, and the surfaces around a document.
import {
  type BrandVariants,
  createDarkTheme,
  createLightTheme,
  type Theme,
} from '@fluentui/react-components';

const slate: BrandVariants = {
  10: '#020408',
  20: '#0c1a2b',
  30: '#0f2b4a',
  40: '#123863',
  50: '#17457a',
  60: '#1e5291',
  70: '#265fa6',
  80: '#2f6cb8',
  90: '#447bc2',
  100: '#5a8acb',
  110: '#709ad4',
  120: '#87aadc',
  130: '#9ebae4',
  140: '#b6cbec',
  150: '#cddcf3',
  160: '#e6eefa',
};

const fontFamilyBase =
  "'Inter Variable', 'Segoe UI Variable Text', 'Segoe UI', -apple-system, 'Noto Sans', 'Liberation Sans', Arimo, sans-serif";

/** Fluent's tokens, and the window's own surfaces as further custom properties. */
export type WindowTheme = Theme & {
  readonly chrome: string;
  readonly chromeHover: string;
  readonly desk: string;
  readonly surfaceShadow: string;
  /** How light a document's own colors are shown at least and at most, from 0 to 1, so that they can be read. */
  readonly leastLight: string;
  readonly mostLight: string;
};

export const lightTheme: WindowTheme = {
  ...createLightTheme(slate),
  fontFamilyBase,
  colorStrokeFocus2: slate[80],
  chrome: '#e9edf4',
  chromeHover: '#dbe2ed',
  desk: '#e4e7ec',
  surfaceShadow: '0 1px 2px rgb(20 34 54 / 12%), 0 0 1px rgb(20 34 54 / 18%)',
  leastLight: '0',
  mostLight: '0.65',
};

const dark = createDarkTheme(slate);
export const darkTheme: WindowTheme = {
  ...dark,
  fontFamilyBase,
  colorStrokeFocus2: slate[120],
  colorBrandForeground1: slate[120],
  colorBrandForeground2: slate[130],
  colorNeutralBackground1: '#2a2c31',
  colorNeutralBackground1Hover: '#363940',
  colorNeutralBackground1Pressed: '#222428',
  colorNeutralBackground2: '#24262a',
  colorNeutralBackground3: '#1f2125',
  colorBrandBackground2: '#27384d',
  colorSubtleBackgroundHover: '#383b42',
  colorSubtleBackgroundPressed: '#2f3238',
  chrome: '#1b1d21',
  chromeHover: '#2c2f35',
  desk: '#17181b',
  surfaceShadow: '0 1px 3px rgb(0 0 0 / 45%), 0 0 1px rgb(0 0 0 / 60%)',
  leastLight: '0.75',
  mostLight: '1',
};
