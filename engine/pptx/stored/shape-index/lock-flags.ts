// What a stored shape forbids: moving, resizing, selecting and the like.
import { attributes } from '#pptx/stored/markup/attributes.ts';
import type { NativeElement } from '#pptx/stored/markup/element.ts';
import { onlyChildIn } from '#pptx/stored/markup/vocabularies.ts';

/** For each shape element, where its locks stand. */
const places: Readonly<Record<string, readonly [wrapper: string, properties: string, locks: string]>> = {
  sp: ['nvSpPr', 'cNvSpPr', 'spLocks'],
  pic: ['nvPicPr', 'cNvPicPr', 'picLocks'],
  grpSp: ['nvGrpSpPr', 'cNvGrpSpPr', 'grpSpLocks'],
  cxnSp: ['nvCxnSpPr', 'cNvCxnSpPr', 'cxnSpLocks'],
  graphicFrame: ['nvGraphicFramePr', 'cNvGraphicFramePr', 'graphicFrameLocks'],
};

/** The flags that together lock a shape as an object; a frame has no rotation to lock. */
const objectLocks = ['noGrp', 'noMove', 'noResize', 'noSelect'];

export interface ShapeLocks {
  /** The flags that are on, by name. */
  readonly flags: ReadonlySet<string>;
  /** Whether the shape keeps its proportions; missing when it doesn't say. */
  readonly aspect?: boolean;
  /** Whether the shape is locked as an object. */
  readonly object: boolean;
}

/** The locks of a shape element; nothing when it has none, or more than can be told apart. */
export function shapeLocks(shape: NativeElement): ShapeLocks | undefined {
  const place = places[shape.localName];
  if (place === undefined) return undefined;
  const [wrapper, properties, name] = place;
  const locks = onlyChildIn(onlyChildIn(onlyChildIn(shape, 'p', wrapper), 'p', properties), 'a', name);
  if (locks === undefined) return undefined;
  const values = attributes(locks).filter(([key]) => !key.includes(':') && key !== 'xmlns');
  const flags = new Set(values.filter(([, value]) => value === '1' || value === 'true').map(([key]) => key));
  const aspect = values.find(([key]) => key === 'noChangeAspect')?.[1];
  const isToldAspect = aspect !== undefined && /^(?:0|1|true|false)$/.test(aspect);
  return {
    flags,
    ...(isToldAspect && { aspect: flags.has('noChangeAspect') }),
    object: objectLocks.every(flag => flags.has(flag)),
  };
}
