// Something that came part by part, and can't any more, comes as one.
import { attribute, removeAttribute } from '#core/lossless/attributes.ts';
import { removeChildren } from '#core/lossless/child-order.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { walk } from '#core/lossless/find.ts';
import { editTiming, playOnWhole } from './drop-targets.ts';
import { slideTiming, timeNode, UnclearTiming, writeEffects } from './slide-timing.ts';

/** The slide with one effect on that whole shape in the place of all those that brought its parts. */
export function playAtOnce(slide: string, id: string): string {
  const changed = editTiming(slide, timing => {
    const holder = opened(create('p:sld', {}, [timing]));
    try {
      const known = slideTiming(holder);
      const groups = new Set<string>();
      const left = known.effects.filter(({ node }) => {
        if (!walk(node, 'spTgt').some(target => attribute(target, 'spid') === id)) return true;
        const time = timeNode(node)!;
        const group = attribute(time, 'grpId');
        if (group === undefined) return true;
        removeAttribute(time, 'grpId');
        removeChildren(time, 'iterate');
        return groups.size < groups.add(group).size;
      });
      writeEffects(holder, known, left);
    } catch (error) {
      if (!(error instanceof UnclearTiming)) throw error;
    }
  });
  return playOnWhole(changed, id);
}
