// What another version of a presentation changed, one record for each change.

export type ShapeAspect = 'text' | 'position' | 'size' | 'formatting';

const slideAspects = [
  'order',
  'hidden',
  'layout',
  'design',
  'background',
  'notes',
  /** The other version has comments or answers that this one lacks, or the other way round. */
  'comments',
  'lostComments',
  'transition',
  'animation',
] as const;

export type SlideAspect = (typeof slideAspects)[number];

interface Change {
  /** By which the change can be taken over. */
  readonly id: string;
  /** The number by which the presentation knows the slide: this one, but the other one for a slide that came. */
  readonly sldId: string;
  /** Where the slide stands there. */
  readonly slideIndex: number;
  /** The slides of the other version that it takes to take the change over: its own, and those to which that leads. */
  readonly needs: readonly number[];
}

/** Where a slide stands in the other version, and the nearest one before it there that both have. */
export interface RevisedPlace {
  readonly index: number;
  readonly behind?: string;
}

export interface SlideInserted extends Change {
  readonly kind: 'slideInserted';
  readonly place: RevisedPlace;
  /** Where it would stand in this presentation as it is. */
  readonly insertIndex: number;
}

export interface SlideDeleted extends Change {
  readonly kind: 'slideDeleted';
}

/** One thing that differs of the slide itself, beside its shapes. */
export interface SlideChanged extends Change {
  readonly kind: 'slideChanged';
  readonly aspect: SlideAspect;
  /** Of another order. */
  readonly place?: RevisedPlace;
  /** Of other notes: the first line that each version has alone; empty where it has none. */
  readonly notes?: { readonly here: string; readonly there: string };
}

export interface ShapeRevision extends Change {
  readonly kind: 'shapeInserted' | 'shapeChanged' | 'shapeDeleted';
  readonly shapeId: string;
  readonly shapeName: string;
  readonly text?: string;
  /** What differs of a changed shape. */
  readonly aspects?: readonly ShapeAspect[];
}

export type Revision = SlideInserted | SlideDeleted | SlideChanged | ShapeRevision;

const signs = { '+': 'Inserted', '-': 'Deleted', '~': 'Changed' } as const;

export interface NamedRevision {
  readonly kind: Revision['kind'];
  readonly sldId: string;
  readonly shapeId?: string;
  /** What of the slide is taken over. */
  readonly aspect?: SlideAspect;
}

export function revisionId({ kind, sldId, shapeId, aspect }: NamedRevision): string {
  const sign = Object.entries(signs).find(([, word]) => kind.endsWith(word))![0];
  return [`${kind.slice(0, 5)}${sign}`, sldId, shapeId ?? aspect ?? []].flat().join(':');
}

/** Nothing for a text that names no change. */
export function parseRevisionId(id: string): NamedRevision | undefined {
  const [, ofSlide, changed = ''] = /^slide~:(\d+):(\w+)$/.exec(id) ?? [];
  const aspect = slideAspects.find(each => each === changed);
  if (ofSlide) return aspect && { kind: 'slideChanged', sldId: ofSlide, aspect };
  const [, thing, sign, sldId, shapeId] = /^(slide|shape)([+~-]):(\d+)(?::(\d+))?$/.exec(id) ?? [];
  if (!sldId || (thing === 'shape') !== (shapeId !== undefined)) return undefined;
  if (thing === 'slide' && sign === '~') return undefined;
  const kind = `${thing}${signs[sign as keyof typeof signs]}` as Revision['kind'];
  return { kind, sldId, ...(shapeId !== undefined && { shapeId }) };
}
