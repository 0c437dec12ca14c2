// The grey behind fields. It is drawn over laid-out pages: turning it on or selecting a field lays out nothing.
import { remembered } from '#core/lists/remembered.ts';
import type { Primitive, Scene } from '#types/scene.ts';

const FIELD_SHADING_COLOR = '#d9d9d9';

interface Shaded {
  readonly field: string;
  readonly scene: Scene;
}

/** Each page's last shaded scene. */
const lastShaded = new WeakMap<Scene, Shaded>();
const fieldsOf = remembered((page: Scene): ReadonlySet<string> => {
  const found = page.primitives.map(item => (item.kind === 'text' ? item.fieldShade?.field : undefined));
  return new Set(found.filter(each => each !== undefined));
});

/** Names every field at once. */
export const EVERY_FIELD = '*';

/** The pages with a field's result shaded, by its run's `fieldId`. Pages without it stay the same scenes. */
export function withSelectedFieldShading(
  pages: readonly Scene[],
  field: string | undefined,
): readonly Scene[] {
  if (field === undefined || !pages.some(page => shows(page, field))) return pages;
  return pages.map(page => (shows(page, field) ? shaded(page, field) : page));
}

function shows(page: Scene, field: string): boolean {
  const fields = fieldsOf(page);
  return field === EVERY_FIELD ? fields.size > 0 : fields.has(field);
}

function shaded(page: Scene, field: string): Scene {
  const known = lastShaded.get(page);
  if (known?.field === field) return known.scene;
  const primitives = page.primitives.flatMap((item): Primitive[] => {
    const shade = item.kind === 'text' ? item.fieldShade : undefined;
    if (item.kind !== 'text' || !shade || (field !== EVERY_FIELD && shade.field !== field)) return [item];
    const { x, y, source, clip, transform } = item;
    const { top, width, height } = shade;
    const place = { ...(source && { source }), ...(clip && { clip }), ...(transform && { transform }) };
    return [{ kind: 'rect', x, y: y + top, width, height, fill: FIELD_SHADING_COLOR, ...place }, item];
  });
  const scene = { ...page, primitives };
  lastShaded.set(page, { field, scene });
  return scene;
}
