// What starts an effect: its turn in the slide's course, or a click on a shape.

import { commandTable } from '#pages/shared/commands/command-table.ts';
import { button } from '#pages/shared/commands/ribbon-controls.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import { tr } from '#types/tr.ts';
import { canChangeAnimations, chosenEffects, type PlacedEffect } from './chosen-effects.ts';
import { shapeLabel } from './shape-label.ts';

/**
 * The effects that the form is about, gathered before it opens.
 */
interface TriggerFacts {
  readonly view: SlideEditor;
  /**
   * Never empty, since the facts are left out when nothing is chosen.
   */
  readonly effects: readonly PlacedEffect[];
  readonly enabled: boolean;
}

/**
 * Stands in the form for having no shape as trigger, as a choice needs a text for its value. It is
 * turned into null before the edit.
 */
const inCourse = 'course';

function chooseTrigger({ view, effects }: TriggerFacts): void {
  // Only shapes outside groups are offered. One inside a group has a `parentGroupId` and is passed
  // over.
  const shapes = view.slide?.shapes.filter(({ parentGroupId }) => parentGroupId === undefined) ?? [];
  const choices = shapes.map(shape => ({
    value: String(shape.id),
    label: tr('Click on {name}', { name: shapeLabel(shape) }),
  }));
  // The form opens with the first effect's trigger, even if others chosen with it have another.
  // The id is made a text so that it can match the values of the choices.
  const value = String(effects[0]?.effect.trigger ?? inCourse);
  const field = {
    id: 'trigger',
    label: tr('Starts with'),
    kind: 'choice',
    value,
    choices: [{ value: inCourse, label: tr('Its turn on the slide') }, ...choices],
  } as const;
  // The effects are those chosen when the form opened, and all of them get the same trigger.
  openForm(view, tr('Trigger'), [{ fields: [field] }], ({ trigger }) => {
    // An answer without a trigger changes nothing.
    if (trigger === undefined) return;
    const places = effects.map(({ place }) => place);
    // "course" becomes null and the effects go back to the slide's own course; the value "7" stays
    // "7", the id of the shape to click.
    const shape = trigger === inCourse ? null : String(trigger);
    const operation = {
      type: 'animation.trigger',
      slideIndex: view.current,
      places,
      trigger: shape,
    } as const;
    return view.edit([operation]);
  });
}

export const triggerTable = commandTable(
  (view: SlideEditor): TriggerFacts | undefined => {
    const effects = view.showsMasters ? [] : chosenEffects(view);
    return effects.length > 0 ? { view, effects, enabled: canChangeAnimations(view) } : undefined;
  },
  [{ id: 'animation.trigger', label: tr('Trigger…'), icon: 'Flash', run: chooseTrigger }],
  { ribbon: { animations: [{ label: tr('Timing'), controls: [button('animation.trigger', true)] }] } },
);
