// How a film or sound plays in the show: its player lies in the slide's timing, and effects start it.
import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { first, parentOf, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import type { ClipSettings } from '#pptx/deck-model/animations.ts';
import {
  listOf,
  type PlacedEffect,
  sequenceOf,
  setStart,
  slideTiming,
  startOf,
  timeNode,
  writeEffects,
} from '#pptx/edit/animations/slide-timing.ts';
import type { PlayedClip } from './played-clip.ts';

/** With a click on the clip, by itself when its slide is there, or with a click anywhere when its turn has come. */
export type ClipStart = 'whenClickedOn' | 'automatically' | 'inClickSequence';

/**
 * A setting that is left out stays as it is stored, unless the style names it.
 */
export interface PlaybackChange extends Partial<Omit<ClipSettings, 'shapeId'>> {
  readonly start?: ClipStart;
  /** `playInBackground` goes on over all slides; any other style plays once on its own slide. */
  readonly style?: string;
}

/** Changes how a clip of a slide plays; one that had no player gets one. */
export function changePlayback(slide: LosslessNode, clip: PlayedClip, change: PlaybackChange): void {
  // The player has to be there before the style is looked at, because `styleChange` reads from it
  // over how many slides the clip plays already.
  const player = playerOf(slide, clip.shapeId) ?? addPlayer(slide, clip);
  // The change is spread after its style, so what is asked for by name wins: 'playInBackground'
  // together with the start 'inClickSequence' waits for its turn but still goes on over the
  // slides.
  const { start, ...settings } = { ...styleChange(change.style, player), ...change };
  // The new loop setting isn't written until the end, so it is taken from the change first and
  // from the stored player otherwise.
  const loops = settings.loop ?? attribute(first(player.media, 'cTn'), 'repeatCount') === 'indefinite';
  // A clip that repeats without end has no length to give to its effect, so it is withheld and
  // `startClip` writes 1 ms. Without a start the effects aren't touched at all.
  if (start)
    startClip(slide, loops && start !== 'whenClickedOn' ? { ...clip, lengthMs: undefined } : clip, start);
  writeSettings(player, settings);
}

/**
 * The settings are spread over these nodes: `fullScrn` stands on the holder, while volume, mute,
 * visibility and slide count stand on the media node. Repeating and rewinding belong to the `cTn`
 * inside that.
 */
interface Player {
  /** The `video` or `audio` around it. */
  readonly holder: LosslessNode;
  /**
   * The `cMediaNode` whose target is the clip's shape.
   */
  readonly media: LosslessNode;
}

const playsShape = (node: LosslessNode, shapeId: string) =>
  attribute(first(first(node, 'tgtEl'), 'spTgt'), 'spid') === shapeId;

function playerOf(slide: LosslessNode, shapeId: string): Player | undefined {
  // Should several players aim at the same shape, the first one found is the one that is changed.
  const media = walk(slide, 'cMediaNode').find(node => playsShape(node, shapeId));
  return media && { media, holder: parentOf(slide, media)! };
}

function addPlayer(slide: LosslessNode, { kind, shapeId }: PlayedClip): Player {
  // A sound's player also ends when the show tells its sounds to stop; a film's gets no end
  // condition.
  const ends =
    kind === 'audio'
      ? '<p:endCondLst><p:cond evt="onStopAudio" delay="0"><p:tgtEl><p:sldTgt/></p:tgtEl></p:cond></p:endCondLst>'
      : '';
  // The player itself waits with an indefinite delay, so the clip stays silent until an effect
  // calls it. The volume of 80000 is 0.8, in units of 1/100000.
  const holder = parseElement(
    `<p:${kind}><p:cMediaNode vol="80000"><p:cTn id="0" fill="hold" display="0"><p:stCondLst><p:cond delay="indefinite"/></p:stCondLst>${ends}</p:cTn><p:tgtEl><p:spTgt spid="${shapeId}"/></p:tgtEl></p:cMediaNode></p:${kind}>`,
  );
  const timing = slideTiming(slide);
  listOf(timing.root).children.push(holder);
  // The effects are handed back as they were found: adding a player starts nothing yet.
  writeEffects(slide, timing, timing.effects);
  return { holder, media: first(holder)! };
}

function styleChange(style: string | undefined, { media }: Player): PlaybackChange {
  if (style === undefined) return {};
  // Any other name, 'none' for example, undoes what the background style and a loop had set.
  // Volume and mute aren't named here and so survive.
  if (style !== 'playInBackground')
    return {
      start: 'inClickSequence',
      loop: false,
      rewind: false,
      hideWhenStopped: false,
      playAcrossSlides: 1,
    };
  // A clip that is set to play over 3 slides keeps its 3. With 1 or no count at all the comparison
  // is false, and 999 is written.
  const isAcross = Number(attribute(media, 'numSld')) > 1;
  return { start: 'automatically', ...(!isAcross && { playAcrossSlides: 999 }) };
}

function writeSettings({ holder, media }: Player, change: PlaybackChange): void {
  const { volume, muted, loop, rewind, hideWhenStopped, playAcrossSlides, fullScreen } = change;
  const time = first(media, 'cTn');
  // An undefined value takes the attribute away. Nothing is written when the value is the same
  // already, and a missing node is passed over.
  const set = (node: LosslessNode | undefined, name: string, value: string | undefined) => {
    if (!node || attribute(node, name) === value) return;
    if (value === undefined) removeAttribute(node, name);
    else setAttribute(node, name, value);
  };
  // A share from 0 to 1 becomes units of 1/100000: 0.25 is written as 25000.
  if (volume !== undefined) set(media, 'vol', String(Math.round(volume * 100000)));
  // Here as for most of the attributes below, the usual state is told by leaving the attribute
  // out, so turning a setting off removes it.
  if (muted !== undefined) set(media, 'mute', muted ? '1' : undefined);
  if (hideWhenStopped !== undefined) set(media, 'showWhenStopped', hideWhenStopped ? '0' : undefined);
  if (playAcrossSlides !== undefined)
    set(media, 'numSld', playAcrossSlides > 1 ? String(playAcrossSlides) : undefined);
  if (loop !== undefined) set(time, 'repeatCount', loop ? 'indefinite' : undefined);
  // Rewinding is the exception: both states are written out, as 'remove' or 'hold'.
  if (rewind !== undefined) set(time, 'fill', rewind ? 'remove' : 'hold');
  // Only a `video` element takes this attribute, so for a sound the setting is passed over without
  // an error. The end of the name is compared because it carries a prefix, as in 'p:video'.
  if (fullScreen !== undefined && holder.name.endsWith('video'))
    set(holder, 'fullScrn', fullScreen ? '1' : undefined);
}

const callOf = ({ node }: PlacedEffect, shapeId: string) => {
  // Both tests are needed: a fade of the same shape has another preset class, and a media call may
  // belong to another clip. Such effects must stay when the start changes.
  const isCall = attribute(timeNode(node), 'presetClass') === 'mediacall';
  return isCall && walk(node, 'spTgt').some(target => attribute(target, 'spid') === shapeId);
};

function startClip(slide: LosslessNode, clip: PlayedClip, start: ClipStart): void {
  const { shapeId, kind } = clip;
  const timing = slideTiming(slide);
  // Every earlier call of this clip is taken out, whichever sequence it stands in, and the other
  // effects keep their order. That is how a new start replaces the old one instead of joining it.
  const effects = timing.effects.filter(each => !callOf(each, shapeId));
  // A click on a film always plays and pauses it; a sound that has its turn doesn't wait for one.
  if (kind === 'video' || start === 'whenClickedOn') {
    // Calls that already hang on a click on the clip are kept rather than built anew, so their own
    // details survive. The search goes through `timing.effects` because `effects` has lost them by
    // now.
    const known = timing.effects.filter(each => callOf(each, shapeId) && each.sequence.trigger === shapeId);
    const made = () => [{ node: clickCall(clip), sequence: sequenceOf(timing, shapeId) }];
    effects.push(...(known.length > 0 ? known : made()));
  }
  if (start !== 'whenClickedOn') {
    // Without a known length, or with one withheld for a loop, the effect gets 1 ms.
    const node = call(shapeId, { preset: 1, command: 'playFrom(0.0)', ms: clip.lengthMs ?? 1 });
    const played = { node, sequence: timing.main };
    const own = effects.filter(each => each.sequence === timing.main);
    // What comes by itself comes before the first click.
    const firstClick = own.findIndex(each => startOf(each.node) === 'onClick');
    // With the main sequence [after previous, on click, on click] the first click is at 1, so an
    // automatic clip goes in there and plays before it. Without a click it goes behind the last
    // one, as a clip that waits for its turn does. The place is counted in `own` but used in
    // `effects`, which relies on the main sequence's effects standing first.
    const isFirst = start === 'automatically' && firstClick >= 0;
    // `call` builds each effect as a click effect, so an automatic start has to be set afterwards.
    setStart(node, start === 'automatically' ? 'afterPrevious' : 'onClick');
    effects.splice(isFirst ? firstClick : own.length, 0, played);
  }
  writeEffects(slide, timing, effects);
}

/** What a click on the clip does. */
const clickCall = ({ shapeId, kind, lengthMs }: PlayedClip) =>
  kind === 'video'
    ? call(shapeId, { preset: 2, command: 'togglePause', ms: 1 })
    : call(shapeId, { preset: 1, command: 'playFrom(0.0)', ms: lengthMs });

interface Call {
  readonly preset: number;
  readonly command: string;
  /**
   * Undefined leaves `dur` out of the effect, as for a sound of unknown length that starts with a
   * click on it.
   */
  readonly ms: number | undefined;
}

/**
 * The class 'mediacall' is what `callOf` looks for later; with another one, a change of the start
 * wouldn't find this effect and would leave it standing beside the new one.
 */
const call = (shapeId: string, { preset, command, ms }: Call) =>
  parseElement(
    `<p:par><p:cTn id="0" presetID="${preset}" presetClass="mediacall" presetSubtype="0" fill="hold" nodeType="clickEffect"><p:stCondLst><p:cond delay="0"/></p:stCondLst><p:childTnLst><p:cmd type="call" cmd="${command}"><p:cBhvr><p:cTn id="0"${ms === undefined ? '' : ` dur="${Math.round(ms)}"`} fill="hold"/><p:tgtEl><p:spTgt spid="${shapeId}"/></p:tgtEl></p:cBhvr></p:cmd></p:childTnLst></p:cTn></p:par>`,
  );
