// Families that are there on every machine, since the application brings them along.
import type { Choice } from '#pages/workbench/commands.ts';

const families = [
  'Arial',
  'Arimo',
  'Caladea',
  'Calibri',
  'Cambria',
  'Carlito',
  'Courier New',
  'Cousine',
  'Georgia',
  'Liberation Mono',
  'Liberation Sans',
  'Liberation Serif',
  'Times New Roman',
  'Tinos',
  'Verdana',
];

export const bundledFamilies: readonly Choice[] = families.map(family => ({ value: family, label: family }));
