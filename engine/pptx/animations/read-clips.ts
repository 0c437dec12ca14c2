// Reads how the films and sounds of a slide play.
import {
  attr,
  attrIfAny,
  booleanAttr,
  child,
  descendants,
  numberAttr,
  type XmlNode,
} from '#core/xml/node.ts';
import type { ClipSettings } from '#pptx/deck-model/animations.ts';
import { childInAny } from '#pptx/stored/markup/chosen-content.ts';

const kinds = ['video', 'audio'];

/** One record for each clip that the slide's timing names. */
export function readClips(root: XmlNode): readonly ClipSettings[] {
  const timing = childInAny(root, 'timing');
  return kinds.flatMap(kind =>
    descendants(timing, kind).flatMap(player => {
      const media = child(player, 'cMediaNode');
      const shape = attrIfAny(child(child(media, 'tgtEl'), 'spTgt'), 'spid');
      return media && shape ? [settings(player, media, Number(shape))] : [];
    }),
  );
}

function settings(player: XmlNode, media: XmlNode, shapeId: number): ClipSettings {
  const time = child(media, 'cTn');
  // A clip that says nothing plays at half its volume, as the format has it.
  const volume = Number.parseInt(attr(media, 'vol', '50000'), 10);
  return {
    shapeId,
    volume: Number.isNaN(volume) ? 0.5 : Math.min(1, Math.max(0, volume / 100000)),
    muted: booleanAttr(media, 'mute') === true,
    loop: attr(time, 'repeatCount') === 'indefinite',
    rewind: attr(time, 'fill') === 'remove',
    hideWhenStopped: booleanAttr(media, 'showWhenStopped') === false,
    playAcrossSlides: Math.max(1, numberAttr(media, 'numSld', 1)),
    fullScreen: booleanAttr(player, 'fullScrn') === true,
  };
}
