// The roads of all kinds that the application opens, by file extension.
import type { Road } from './road.ts';

type LoadRoad = () => Promise<{ road: Road }>;

const pptx: LoadRoad = () => import('./pptx-road.ts');

export const roads: Readonly<Record<string, LoadRoad>> = { pptx, pptm: pptx, potx: pptx };
