// What an automation's form asks for, and the record that it stands for.

import { effortNames } from '#pages/chat/effort-names.ts';
import type { FormGroup, FormValues } from '#pages/shared/dialogs/forms/form.ts';
import type { Automation, AutomationInput, Schedule } from '#shared/agent/automations.ts';
import { MODEL_EFFORTS } from '#shared/agent/models.ts';
import type { WorkspaceSummary } from '#shared/agent/projects.ts';
import type { ModelSettings } from '#shared/channels/agent/models.ts';
import { tr } from '#types/tr.ts';
import { offeredModels } from './models-section.tsx';
import { dayName, weekDays } from './schedule-text.ts';

/**
 * Decides both which fields are shown and which kind of schedule is built, so the two can't
 * disagree.
 */
const isDaily = ({ kind }: FormValues) => kind === 'daily';

/**
 * Describes the form for an automation, or for a new one when it is undefined. The field ids are
 * what automationFrom reads, so both must change together. An interval may be from 5 to 10,080
 * minutes, which is seven days.
 */
export function automationGroups(
  automation: Automation | undefined,
  projects: readonly WorkspaceSummary[],
  models: ModelSettings,
): readonly FormGroup[] {
  // A new automation starts out as daily, at 08:00 on days 1 to 5.
  const schedule: Schedule = automation?.schedule ?? { kind: 'daily', time: '08:00', days: [1, 2, 3, 4, 5] };
  // An automation that runs at intervals has no time or days of its own. The same start values
  // stand in, so that the fields are filled if the person switches it to daily.
  const daily = schedule.kind === 'daily' ? schedule : { time: '08:00', days: [1, 2, 3, 4, 5] };
  const efforts = effortNames();
  return [
    {
      fields: [
        { id: 'name', label: tr('Name'), kind: 'text', value: automation?.name ?? '' },
        {
          id: 'workspaceId',
          label: tr('Project'),
          kind: 'choice',
          value: automation?.workspaceId ?? projects[0]?.id ?? '',
          choices: projects.map(({ id, name }) => ({ value: id, label: name })),
        },
        {
          id: 'prompt',
          label: tr('What the agent should do'),
          kind: 'text',
          value: automation?.prompt ?? '',
          lines: 6,
        },
        {
          id: 'model',
          label: tr('Model'),
          kind: 'choice',
          value: automation?.model ?? models.defaultModel,
          choices: offeredModels(models).map(({ id, name }) => ({ value: id, label: name })),
        },
        {
          id: 'effort',
          label: tr('Effort'),
          kind: 'choice',
          value: automation?.effort ?? models.defaultEffort,
          choices: MODEL_EFFORTS.map(effort => ({ value: effort, label: efforts[effort] })),
        },
      ],
    },
    {
      label: tr('When'),
      fields: [
        {
          id: 'kind',
          label: tr('It runs'),
          kind: 'choice',
          value: schedule.kind,
          choices: [
            { value: 'daily', label: tr('At a time of day') },
            { value: 'interval', label: tr('Again and again') },
          ],
        },
        {
          id: 'everyMinutes',
          label: tr('Every'),
          kind: 'number',
          value: schedule.kind === 'interval' ? schedule.everyMinutes : 60,
          unit: tr('minutes'),
          least: 5,
          most: 10_080,
          // The exact opposite of the condition on the time and the days: one set of fields is
          // always hidden.
          when: values => !isDaily(values),
        },
        { id: 'time', label: tr('Time, as in 07:30'), kind: 'text', value: daily.time, when: isDaily },
        ...weekDays.map(day => ({
          id: `day ${day}`,
          label: dayName(day),
          kind: 'switch' as const,
          value: daily.days.includes(day),
          when: isDaily,
        })),
      ],
    },
  ];
}

/**
 * Builds the record from the form. A new automation gets no id and starts enabled; an existing one
 * keeps its id and stays off if it was off, as the form has no field for either. For a daily
 * schedule the time is filled up to five signs, so “7:30” becomes “07:30” while “07:30” stays.
 * Days are gathered from the switches in the order of `weekDays`; with none on, the list is empty.
 */
export function automationFrom(values: FormValues, automation: Automation | undefined): AutomationInput {
  // Hidden fields are missing from the values that FormEditor saves, so an absent one is read as
  // empty text instead of “undefined”.
  const said = (id: string) => String(values[id] ?? '');
  return {
    ...(automation && { id: automation.id }),
    name: said('name'),
    prompt: said('prompt'),
    workspaceId: said('workspaceId'),
    model: said('model'),
    effort: said('effort'),
    enabled: automation?.enabled ?? true,
    schedule: isDaily(values)
      ? {
          kind: 'daily',
          time: said('time').padStart(5, '0'),
          days: weekDays.filter(day => values[`day ${day}`] === true),
        }
      : { kind: 'interval', everyMinutes: Number(values.everyMinutes) },
  };
}
