// The roads of all kinds that the application opens, by file extension.
import type { Road } from './road.ts';

type LoadRoad = () => Promise<{ road: Road }>;

const docx: LoadRoad = () => import('./docx-road.ts');
const pptx: LoadRoad = () => import('./pptx-road.ts');
const xlsx: LoadRoad = () => import('./xlsx-road.ts');

export const roads: Readonly<Record<string, LoadRoad>> = {
  docx,
  docm: docx,
  dotx: docx,
  dotm: docx,
  pptx,
  pptm: pptx,
  potx: pptx,
  xlsx,
  xlsm: xlsx,
  xltx: xlsx,
};
