// Tasks that an agent does by itself on a schedule.
import { tr } from '#types/tr.ts';
import type { TurnOutcome } from './projects.ts';

export type Schedule =
  | { readonly kind: 'interval'; readonly everyMinutes: number }
  /** `time` is of the 24-hour clock, such as "07:30"; days count from Sunday, which is 0. */
  | { readonly kind: 'daily'; readonly time: string; readonly days: readonly number[] };

export interface AutomationRun {
  readonly id: string;
  readonly startedAt: number;
  /** The chat in which it works. */
  readonly chatId: string;
  readonly finishedAt?: number;
  readonly outcome?: TurnOutcome;
}

export interface AutomationInput {
  readonly id?: string;
  readonly name: string;
  readonly prompt: string;
  readonly workspaceId: string;
  readonly model: string;
  readonly effort: string;
  readonly schedule: Schedule;
  readonly enabled: boolean;
}

export interface Automation extends AutomationInput {
  readonly id: string;
  readonly createdAt: number;
  readonly updatedAt: number;
  /** Why the application itself switched it off. */
  readonly pausedReason?: string;
  readonly nextRunAt?: number;
  /** The last one first. */
  readonly runs: readonly AutomationRun[];
}

export const SHORTEST_INTERVAL = 5;

/** In the order in which they are told. */
export type AutomationField = 'name' | 'prompt' | 'workspace' | 'interval' | 'time' | 'days';

/** Everything that is wrong, by field. */
export function automationProblems(
  {
    name,
    prompt,
    workspaceId,
    schedule,
  }: Pick<AutomationInput, 'name' | 'prompt' | 'workspaceId' | 'schedule'>,
  workspaceExists: (id: string) => boolean,
): Readonly<Partial<Record<AutomationField, string>>> {
  if (schedule?.kind !== 'interval' && schedule?.kind !== 'daily') return { time: tr('Pick a time.') };
  return {
    ...(!name.trim() && { name: tr('Give the automation a name.') }),
    ...(!prompt.trim() && { prompt: tr('Describe what the agent should do.') }),
    ...(!(workspaceId && workspaceExists(workspaceId)) && { workspace: tr('Pick the project it runs in.') }),
    ...scheduleProblems(schedule),
  };
}

function scheduleProblems(schedule: Schedule): Readonly<Partial<Record<AutomationField, string>>> {
  if (schedule.kind === 'interval') {
    const { everyMinutes } = schedule;
    if (!Number.isFinite(everyMinutes) || everyMinutes <= 0)
      return { interval: tr('Enter how often it runs.') };
    return everyMinutes < SHORTEST_INTERVAL ? { interval: tr('Runs must be at least 5 minutes apart.') } : {};
  }
  return {
    ...(!/^(?:[01]\d|2[0-3]):[0-5]\d$/.test(schedule.time) && { time: tr('Pick a time.') }),
    ...(!schedule.days?.length && { days: tr('Pick at least one day.') }),
  };
}
