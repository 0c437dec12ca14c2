// Where a border runs.
import type { SceneSource } from '#types/scene.ts';

/**
 * Ends of a border's edge; y1 equal to y2 means horizontal.
 */
export interface BorderGeometry {
  readonly x1: number;
  readonly y1: number;
  readonly x2: number;
  readonly y2: number;
  readonly source?: SceneSource;
}
