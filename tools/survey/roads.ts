// The roads of all kinds that the application opens, by file extension.
import type { Road } from './road.ts';

type LoadRoad = () => Promise<{ road: Road }>;

export const roads: Readonly<Record<string, LoadRoad>> = {};
