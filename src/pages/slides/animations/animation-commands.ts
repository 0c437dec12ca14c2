// What can be done about what moves on a slide.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import { readSeconds, secondsText } from '#pages/slides/transitions/seconds.ts';
import { blockAt } from '#pptx/animations/blocks.ts';
import {
  effectKey,
  entryOfEffect,
  randomEffectKey,
  randomEntrance,
  wayOf,
  waysOfEffect,
} from '#pptx/animations/effect-catalog.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { EffectChange } from '#pptx/edit/animations/change-effects.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { tr } from '#types/tr.ts';
import { canChangeAnimations, chooseEffects, chosenEffects, placesInList } from './chosen-effects.ts';
import { emphasisWays } from './emphasis-ways.ts';
import { canMove, moveChosen } from './move-effects.ts';
import { previewChosen } from './preview-chosen.ts';

/** Gives the selected shapes an effect, in the place of those that they have or beside them. */
async function addEffect(view: SlideEditor, key: string, replaces: boolean): Promise<void> {
  // Read once, so that the operations below name the same slide.
  const slideIndex = view.current;
  // Called once for each shape, so a random effect is drawn anew for each and shapes selected
  // together can get different ones. Any other key must be in the catalog. The label is left out
  // because the rest is spread into the operation.
  const presetOf = () => {
    const { label: _, ...preset } = key === randomEffectKey ? randomEntrance() : entryOfEffect(key)!;
    return preset;
  };
  // The places below are indexes into this list as it stands before the edit.
  const effects = view.slide?.animations ?? [];
  // When effects are added beside the old ones this stays empty, so each selected shape goes on to
  // `added`. Effects of the class 'mediacall' are never replaced.
  const old = replaces ? chosenEffects(view).filter(({ effect }) => effect.presetClass !== 'mediacall') : [];
  const changes: DeckOperation[] = [];
  const added: DeckOperation[] = [];
  const removed: number[] = [];
  for (const { id } of view.selected) {
    const known = old.filter(({ effect }) => effect.shapeId === id);
    if (known.length > 0) {
      // Whoever chooses what is there already sees it once more.
      if (known.every(({ effect }) => effectKey(effect) === key)) continue;
      // Another effect keeps when the one before it starts, and what of the text it is about.
      const [, end] = blockAt(effects, known[0]!.place);
      // One block of the shape takes on the new effect, and what the shape has behind that block
      // goes. With known places 2, 3 and 6 and a block that ends before 4, 2 and 3 are changed and
      // 6 is removed.
      const places = known.map(({ place }) => place).filter(place => place < end);
      changes.push({ type: 'animation.change', slideIndex, places, ...presetOf() });
      removed.push(...known.map(({ place }) => place).filter(place => place >= end));
      continue;
    }
    // Changed effects count for the start, too: a shape that comes after one whose effect was
    // changed starts with the previous one instead of waiting for a click.
    added.push({
      type: 'animation.add',
      slideIndex,
      shapeId: String(id),
      ...presetOf(),
      // Shapes that get an effect together come together.
      start: added.length + changes.length === 0 ? 'onClick' : 'withPrevious',
    });
  }
  // Stands behind the changes, whose places count on the list as it was, and in front of what is
  // added.
  if (removed.length > 0) changes.push({ type: 'animation.remove', slideIndex, places: removed });
  // Effects with a trigger belong to clicks on shapes and don't count here. With five effects, of
  // which one has a trigger and another is removed, `from` is 3, the first place for what is new.
  const inCourse = (place: number) => effects[place]?.trigger === undefined;
  /** What is new stands behind all that clicks on shapes don't start. */
  const from = effects.filter((_, place) => inCourse(place) && !removed.includes(place)).length;
  const [first] = added;
  const [shape, ...others] = view.selected;
  // A single shape that is a list also gets its entrance split by its text. The operation refers
  // to the effect added just before it, so it has to follow that one and uses the place counted
  // without the removed effects.
  if (first?.type === 'animation.add' && others.length === 0 && shape && isList(shape, first.presetClass))
    added.push({ type: 'animation.text', slideIndex, place: from, by: 1 });
  // Without anything to do there is no edit, but the preview below still plays.
  if (changes.length + added.length > 0) await view.edit([...changes, ...added]);
  // Read again, since the edit has changed the list. One added effect may have become several by
  // now, which is why all from `from` on are gathered instead of counting `added`.
  const now = view.slide?.animations ?? [];
  const fresh = now.flatMap(({ trigger }, place) => (trigger === undefined && place >= from ? [place] : []));
  if (!replaces) chooseEffects(view, fresh);
  await previewChosen(view);
}

/** Whoever has a list come means its points, one by one. */
const isList = ({ placeholderType, textLines = [] }: SlideShape, effectClass: string): boolean =>
  effectClass === 'entr' &&
  /^(?:OBJECT|BODY|VERTICAL_BODY)$/.test(placeholderType ?? '') &&
  textLines.filter(({ text }) => text !== '').length > 1;

async function removeChosen(view: SlideEditor): Promise<void> {
  // Both facts are taken before the edit, because afterwards the places mean other effects.
  const places = chosenEffects(view).map(({ place }) => place);
  const isInList = placesInList(view).length > 0;
  await view.edit([{ type: 'animation.remove', slideIndex: view.current, places }]);
  // Whoever goes through the list stands at the one behind it.
  const count = view.slide?.animations?.length ?? 0;
  // The effect behind a removed one moves up to its place, so the same number chooses it. If the
  // last of three goes, place 2 is cut to 1, the new last one.
  if (isInList) chooseEffects(view, [Math.min(places[0] ?? 0, count - 1)]);
}

/**
 * Applies one change to the chosen effects; a new start goes to fewer of them than a new duration
 * or delay does.
 */
async function changeChosen(view: SlideEditor, change: EffectChange): Promise<void> {
  const places = chosenEffects(view).map(({ place }) => place);
  const effects = view.slide?.animations ?? [];
  // What comes part by part starts with its first part, and the others keep their turns, unless they were chosen, too.
  const isFirst = (place: number) =>
    placesInList(view).includes(place) ||
    !places.some(each => each < place && each >= blockAt(effects, place)[0]);
  // If a block begins at 3 and 3, 4 and 5 are chosen by way of their shape, a new start reaches
  // just 3. A place chosen in the list itself stays in, even behind another of its block.
  const changed = change.start ? places.filter(isFirst) : places;
  await view.edit([{ type: 'animation.change', slideIndex: view.current, places: changed, ...change }]);
}

/** Times are typed in seconds. */
async function setTime(view: SlideEditor, text: string | undefined, set: (ms: number) => EffectChange) {
  // A text that can't be read as a time leaves the effects as they are and tells the user.
  const ms = readSeconds(text);
  if (ms === undefined) view.host.notify(tr('Give the time in seconds, such as 1.5.'));
  else await changeChosen(view, set(ms));
}

/**
 * What the rows below share. The first chosen effect stands for all of them where a row shows a
 * value, and `canMove` is asked only once something is chosen and may be changed.
 */
function animationFacts(view: SlideEditor) {
  const chosen = chosenEffects(view);
  const [first] = chosen;
  const canEdit = !view.showsMasters && canChangeAnimations(view);
  const enabled = canEdit && first !== undefined;
  return {
    view,
    first,
    canEdit,
    enabled,
    isOneKind: enabled && new Set(chosen.map(({ effect }) => effectKey(effect))).size === 1,
    hasEarlier: enabled && canMove(view, true),
    hasLater: enabled && canMove(view, false),
  };
}

export const animationCommands = commandTable(animationFacts, [
  {
    id: 'animation.effect',
    label: tr('Animation'),
    // Asks for selected shapes and not for a chosen effect, so that a shape without any can get
    // its first one.
    now: ({ view, canEdit, first }) => ({
      enabled: canEdit && view.selected.length > 0,
      value: first ? effectKey(first.effect) : 'none',
    }),
    // 'none' is a choice of the gallery and takes the chosen effects away; another key replaces
    // them.
    run: ({ view }, key = 'none') => (key === 'none' ? removeChosen(view) : addEffect(view, key, true)),
  },
  {
    id: 'animation.add',
    label: tr('Add Animation'),
    icon: 'StarAdd',
    now: ({ view, canEdit }) => ({ enabled: canEdit && view.selected.length > 0 }),
    run: ({ view }, key = randomEffectKey) => addEffect(view, key, false),
  },
  {
    id: 'animation.way',
    label: tr('Effect Options'),
    icon: 'Options',
    // The ways differ from effect to effect, so several chosen effects must be of one kind.
    now: ({ isOneKind, first }) => ({
      enabled:
        isOneKind &&
        first !== undefined &&
        waysOfEffect(first.effect).length + emphasisWays(first.effect).length > 0,
      value: first ? String(wayOf(first.effect)) : '',
    }),
    // `way` is either the value of an emphasis way or an index into `waysOfEffect`, as the tab's
    // gallery hands them out.
    async run({ view, first }, way) {
      if (!first) return;
      const { effect } = first;
      const emphasis = emphasisWays(effect).find(({ value }) => value === way);
      // '2' finds the third way. A value that is no number gives NaN and so finds nothing.
      const chosen = waysOfEffect(effect)[Number(way)];
      // A way that names no preset of its own keeps that of the effect; one without a subtype gets
      // 0.
      const { subtype: presetSubtype = 0, presetId = effect.presetId } = chosen ?? {};
      // An emphasis way makes its change from the first chosen effect, and that change then goes
      // to all chosen ones.
      if (emphasis || chosen)
        await changeChosen(view, emphasis?.change(effect) ?? { presetSubtype, presetId });
      await previewChosen(view);
    },
  },
  {
    id: 'animation.start',
    label: tr('Start'),
    now: ({ first }) => ({ value: first?.effect.start ?? '' }),
    run: ({ view }, start) => changeChosen(view, { start: start as EffectChange['start'] & string }),
  },
  {
    id: 'animation.duration',
    label: tr('Duration'),
    // An effect that takes no time has no duration to type.
    now: ({ enabled, first }) => ({
      enabled: enabled && first !== undefined && first.effect.durationMs > 0,
      value: first ? secondsText(first.effect.durationMs) : '',
    }),
    run: ({ view }, text) => setTime(view, text, durationMs => ({ durationMs })),
  },
  {
    id: 'animation.delay',
    label: tr('Delay'),
    now: ({ first }) => ({ value: first ? secondsText(first.effect.delayMs) : '' }),
    run: ({ view }, text) => setTime(view, text, delayMs => ({ delayMs })),
  },
  {
    id: 'animation.earlier',
    label: tr('Move Earlier'),
    icon: 'ArrowUp',
    now: ({ hasEarlier }) => ({ enabled: hasEarlier }),
    run: ({ view }) => moveChosen(view, true),
  },
  {
    id: 'animation.later',
    label: tr('Move Later'),
    icon: 'ArrowDown',
    now: ({ hasLater }) => ({ enabled: hasLater }),
    run: ({ view }) => moveChosen(view, false),
  },
  {
    id: 'animation.remove',
    label: tr('Remove Animation'),
    icon: 'Delete',
    run: ({ view }) => removeChosen(view),
  },
]);
