// Rulers, gridlines and guides of the window: the same for all presentations, also after the next start. How far gridlines
// stand apart, and whether shapes keep to them, a presentation says itself; these settings count for those that don't.
import { lengthUnit } from '#pages/shared/settings/lengths.ts';
import { Store } from '#pages/shared/store.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';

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

/** Those to choose from, round in the person's own unit; files hold any number. */
export const spacings = (): readonly number[] =>
  lengthUnit.state() === 'in'
    ? [1 / 16, 1 / 12, 1 / 10, 1 / 8, 1 / 5, 1 / 4, 1 / 2, 1].map(inches => inches * 25.4)
    : [1, 2, 2.5, 5, 10, 20];
const widestMm = 100;

/** Points for each millimeter. */
export const unitsPerMm = 72 / 25.4;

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
      spacing: spacing > 0 && spacing <= widestMm ? spacing : usual.spacing,
    };
  } catch {
    return usual;
  }
}

/** The grid of a presentation. */
export function gridOf({ gridSpacing, viewSnap }: Pick<DeckModel, 'gridSpacing' | 'viewSnap'>): GridSettings {
  return {
    ...gridSettings.state(),
    ...(gridSpacing && { spacing: gridSpacing.width / unitsPerMm }),
    ...(viewSnap && { snapToGrid: viewSnap.snapToGrid }),
  };
}
