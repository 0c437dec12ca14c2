// Reads how a slide comes onto the screen.
import { attr, booleanAttr, child, childElements, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { oneOf } from '#drawing/model/attribute-values.ts';
import type { SlideTransition } from '#pptx/deck-model/slide.ts';
import { relationshipIdOf } from '#pptx/reading/package/part-tree.ts';
import type { PartContext } from '#pptx/reading/part-context.ts';
import { childInAny } from '#pptx/stored/markup/chosen-content.ts';

/**
 * Children that are passed over in the search for the effect; the first one left counts as the
 * effect.
 */
const effects = new Set(['sndAc', 'extLst']);

/** The transition of a slide or layout; nothing when it states none. */
export function readTransition(root: XmlNode | undefined, context: PartContext): SlideTransition | undefined {
  const transition = childInAny(root, 'transition');
  if (transition === undefined) return undefined;
  const effect = childElements(transition).find(each => !effects.has(each.name));
  // Newer presets all use one element that names the effect.
  const preset = attr(effect, 'prst');
  // What remains of the effect's attributes. `prst` is already the `kind`, and values that begin
  // with `http`, as namespace names do, are no options.
  const options = Object.fromEntries(
    Object.entries(effect?.attributes ?? {}).filter(
      ([name, value]) => name !== 'prst' && !value.startsWith('http'),
    ),
  );
  const speed = oneOf(attr(transition, 'spd'), ['slow', 'med', 'fast']);
  const durationMs = numberAttr(transition, 'dur');
  const advanceAfterMs = numberAttr(transition, 'advTm');
  const sound = readSound(child(transition, 'sndAc'), context);
  // The preset goes before the element's name: a `fade` element without `prst` gives `fade`, and a
  // transition that only sets times or a sound gives `none`. Advancing on click holds unless it is
  // switched off.
  return {
    kind: preset || effect?.name || 'none',
    options,
    ...(durationMs !== undefined && { durationMs }),
    ...(speed && { speed }),
    advanceOnClick: booleanAttr(transition, 'advClick') ?? true,
    ...(advanceAfterMs !== undefined && { advanceAfterMs }),
    ...(sound && { sound }),
  };
}

/**
 * `endSnd` decides first, and a `stSnd` beside it is then not read. With neither, the transition
 * has no `sound`.
 */
function readSound(action: XmlNode | undefined, context: PartContext): SlideTransition['sound'] {
  if (child(action, 'endSnd')) return { type: 'stopPrevious' };
  const start = child(action, 'stSnd');
  const sound = child(start, 'snd');
  if (sound === undefined) return undefined;
  const relId = attr(sound, 'embed') || relationshipIdOf(sound);
  // The id is looked up among the links of the part in `context`. For an external or unknown
  // target the sound keeps its name but gets no `partPath`.
  const link = context.package.link(context.path, relId);
  return {
    type: 'file',
    name: attr(sound, 'name'),
    loop: booleanAttr(start, 'loop') ?? false,
    ...(relId && { relId }),
    ...(link && !link.external && { partPath: link.target }),
  };
}
