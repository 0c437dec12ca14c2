// Rulers, gridlines and guides of the window, and whether shapes keep to the grid: the same for all presentations,
// also after the next start.
import { Store } from '#pages/shared/store.ts';

export interface GridSettings {
  readonly rulers: boolean;
  readonly gridlines: boolean;
  readonly guides: boolean;
  readonly snapToGrid: boolean;
  /** Between two gridlines, in millimeters. */
  readonly spacing: number;
}

const usual: GridSettings = {
  rulers: false,
  gridlines: false,
  guides: false,
  snapToGrid: false,
  spacing: 5,
};

export const spacings = [1, 2, 2.5, 5, 10, 20] as const;

const place = 'slides.grid';

/** Each change is kept at once. */
export const gridSettings = new Store<GridSettings>(readSettings(localStorage.getItem(place)));
gridSettings.subscribe(() => localStorage.setItem(place, JSON.stringify(gridSettings.state())));

/** What isn't there, or isn't what it should be, is as usual. */
function readSettings(text: string | null): GridSettings {
  try {
    const stored: unknown = JSON.parse(text ?? '{}');
    const given = typeof stored === 'object' && stored !== null ? (stored as Partial<GridSettings>) : {};
    const { spacing = 0, ...checks } = given;
    const isKnown = ([name, value]: [string, unknown]) =>
      Object.hasOwn(usual, name) && typeof value === 'boolean';
    return {
      ...usual,
      ...Object.fromEntries(Object.entries(checks).filter(isKnown)),
      spacing: spacings.some(each => each === spacing) ? spacing : usual.spacing,
    };
  } catch {
    return usual;
  }
}
