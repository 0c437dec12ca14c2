// The slide grid that new presentations start with, as the person last kept it.
import { join } from 'node:path';
import { writeAtomically } from '#main/files/atomic/write.ts';
import { readJsonState } from '#main/files/stores/json-state.ts';
import { Turns } from '#shared/turns.ts';
import type { GridDefaults } from './presentation-blank.ts';

const turns = new Turns();
const pathIn = (folder: string) => join(folder, 'presentation-grid.json');
/** Up to two inches: the format takes no other spacing. */
const widestSpacing = 2 * 914_400;

function isGridDefaults(value: unknown): value is GridDefaults {
  const { spacingEmu, snapToGrid } = (value ?? {}) as Partial<GridDefaults>;
  const isSpacing = Number.isSafeInteger(spacingEmu) && spacingEmu! > 0 && spacingEmu! <= widestSpacing;
  return isSpacing && typeof snapToGrid === 'boolean';
}

/** The last call's record is what stays. */
export async function savePptxGridDefaults(value: unknown, folder: string): Promise<void> {
  if (!isGridDefaults(value)) throw new Error('Invalid grid defaults');
  const { spacingEmu, snapToGrid } = value;
  const path = pathIn(folder);
  await turns.run(path, () => writeAtomically(path, JSON.stringify({ spacingEmu, snapToGrid })));
}

/** Nothing when none were kept. */
export async function keptGridDefaults(folder: string): Promise<GridDefaults | undefined> {
  return (await readJsonState(pathIn(folder), isGridDefaults)) ?? undefined;
}
