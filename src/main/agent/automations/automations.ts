// The person's automations: their list, and the pass that starts those that are due.
import { nextRun } from '#main/agent/automations/next-run.ts';
import { writeAtomically } from '#main/files/atomic/write.ts';
import { readKeptState } from '#main/files/stores/json-state.ts';
import {
  type Automation,
  type AutomationInput,
  type AutomationRun,
  automationProblems,
} from '#shared/agent/automations.ts';
import { catalogueModel, isEffort } from '#shared/agent/models.ts';
import type { TurnOutcome } from '#shared/agent/projects.ts';
import type { ChatPlace } from '#shared/chat/events.ts';
import { Turns } from '#shared/turns.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

/**
 * So many runs are kept for each automation; the oldest drop out.
 */
const mostRuns = 20;
/**
 * A run may thus start up to half a minute after it was due, or later if an earlier start in the
 * same pass takes long.
 */
const passMs = 30_000;
/** So long may a run wait for an answer that nobody gives. */
const longestWaitMs = 24 * 60 * 60_000;

/** What automations need of chats and their turns. */
export interface AutomationAgent {
  hasProject(workspaceId: string): boolean;
  /** Begins a chat with the automation's task; settles when its turn has begun. */
  begin(automation: Automation): Promise<ChatPlace>;
  needsAnswer(place: ChatPlace): boolean;
  /**
   * A run counts as under way until `turnEnded` reports the end of its turn, not from this call
   * on.
   */
  stop(place: ChatPlace): void;
}

export interface AutomationsHost {
  readonly file: string;
  readonly agent: AutomationAgent;
  /**
   * Gets the whole list after each change, before the file is written.
   */
  readonly changed: (list: readonly Automation[]) => void;
}

/**
 * Looks at `id` and `runs` alone, the two that this class relies on to find and close runs. One
 * entry that fails, `null` included, fails the whole list.
 */
const isList = (value: unknown): value is Automation[] =>
  Array.isArray(value) && value.every(entry => typeof entry?.id === 'string' && Array.isArray(entry.runs));

/**
 * Keeps the list as a value that is replaced whole and never changed in place. Every change goes
 * through `#change`, under the one key `list`. What is under way lives in `#running` and
 * `#starting`, in memory only: the file knows a run as open when it has no `finishedAt`. A run
 * goes from `#starting` to `#running` to a finished entry in `runs`.
 */
export class Automations {
  readonly #host: AutomationsHost;
  readonly #changes = new Turns();
  #list: readonly Automation[] | undefined;
  /** By automation, the run under way. */
  readonly #running = new Map<string, { readonly run: string; readonly place: ChatPlace }>();
  /** Those whose turn is about to begin. */
  readonly #starting = new Set<string>();
  #clock: NodeJS.Timeout | undefined;

  constructor(host: AutomationsHost) {
    this.#host = host;
  }

  /** Runs that the last end of the application cut off are closed. */
  async load(): Promise<readonly Automation[]> {
    // Looked at again inside the turn, since another caller may have read the list while this one
    // waited; the file is then not read twice.
    this.#list ??= await this.#changes.run('list', async () => this.#list ?? this.#read());
    return this.#list;
  }

  async #read(): Promise<readonly Automation[]> {
    const stored = (await readKeptState(this.#host.file, isList)) ?? [];
    const cutOff = (run: AutomationRun) => run.finishedAt === undefined;
    // With no open run, the list is taken as stored: nothing is written and nobody is told.
    if (!stored.some(({ runs }) => runs.some(cutOff))) return stored;
    const finishedAt = Date.now();
    const closed = stored.map(automation => ({
      ...automation,
      runs: automation.runs.map(run =>
        cutOff(run) ? { ...run, finishedAt, outcome: 'stopped' as const } : run,
      ),
    }));
    await this.#write(closed);
    return closed;
  }

  /**
   * The list in memory and `changed` come first, so whoever reads during the write sees the new
   * state. The promise settles once the file is written.
   */
  async #write(list: readonly Automation[]): Promise<void> {
    this.#list = list;
    this.#host.changed(list);
    await writeAtomically(this.#host.file, `${JSON.stringify(list, null, 2)}\n`, { mode: 0o600 });
  }

  #change(change: (list: readonly Automation[]) => readonly Automation[]): Promise<void> {
    // `load` stays outside the turn, because it may take one under the same key. `change` gets the
    // list as it is when its turn comes, not as it was when asked.
    return this.load().then(() => this.#changes.run('list', () => this.#write(change(this.#list!))));
  }

  /** Fails with what is wrong first, and changes nothing then. */
  validate(input: AutomationInput): void {
    // What is switched off may lie in a project that is gone.
    const exists = (id: string) => !input.enabled || this.#host.agent.hasProject(id);
    const { name, prompt, workspace, interval, time, days } = automationProblems(input, exists);
    const problem = name ?? prompt ?? workspace ?? interval ?? time ?? days;
    if (problem) throw new UserFacingError(problem);
    if (!catalogueModel(input.model)) throw new UserFacingError(tr('Unknown model.'));
    if (!isEffort(input.effort)) throw new UserFacingError(tr('Unknown effort.'));
  }

  async saveAutomation(input: AutomationInput): Promise<Automation> {
    const earlier = (await this.load()).find(({ id }) => id === input.id);
    // Without an `id` that is in the list there is no `earlier`, and the input becomes a new
    // automation with an id of its own.
    const isMoved = earlier !== undefined && earlier.workspaceId !== input.workspaceId;
    // Another project takes away why it was switched off.
    const enabled = input.enabled || (earlier?.pausedReason !== undefined && isMoved);
    // Checked with the `enabled` worked out above: one that switches itself on again needs a
    // project that exists, even if the input says off.
    this.validate({ ...input, enabled });
    const saved = savedAutomation({ ...input, enabled }, earlier);
    // `runs` comes from the list of this moment, since a run may have been added or closed after
    // `earlier` was read. A new automation goes to the front.
    await this.#change(list =>
      earlier
        ? list.map(each => (each.id === saved.id ? { ...saved, runs: each.runs } : each))
        : [saved, ...list],
    );
    this.start();
    return saved;
  }

  async deleteAutomation(id: string): Promise<void> {
    // The entry goes before its chat is told to stop. The end of that turn then finds no entry to
    // write to and merely clears `#running`.
    const running = this.#running.get(id);
    await this.#change(list => list.filter(each => each.id !== id));
    if (running) this.#host.agent.stop(running.place);
  }

  /** Looks for what is due every half minute, as long as something is switched on. */
  start(): void {
    // One clock at most, however often this is called. `unref` keeps it from holding the process
    // open, and a pass that fails is logged while the next ones go on.
    this.#clock ??= setInterval(() => void this.tick().catch(console.error), passMs).unref();
  }

  close(): void {
    clearInterval(this.#clock);
    this.#clock = undefined;
  }

  get hasEnabled(): boolean {
    // Also false as long as the list hasn't been loaded.
    return this.#list?.some(({ enabled }) => enabled) ?? false;
  }

  /** Starts each that is due; what was missed while the computer slept isn't made up for. */
  async tick(now = Date.now()): Promise<void> {
    for (const automation of await this.load()) {
      const { id, enabled, nextRunAt, schedule } = automation;
      if (!enabled || nextRunAt === undefined) continue;
      // Counted from now, not from the time missed: hourly, due at 10:00 and looked at at 13:00,
      // it starts once and is next due at 14:00.
      const next = nextRun(schedule, now);
      if (nextRunAt > now) {
        // The clock was set back since.
        if (nextRunAt > next) await this.#update(id, { nextRunAt: next });
        continue;
      }
      if (!this.#host.agent.hasProject(automation.workspaceId))
        await this.#update(id, { nextRunAt: next, enabled: false, pausedReason: removedProject() });
      else {
        // The time moves on before the start. A start that fails isn't tried again at the next
        // pass, and a pass that overlaps a slow start no longer finds this one due.
        await this.#update(id, { nextRunAt: next });
        if (!this.#isBusy(id, now)) await this.runAutomation(automation, now);
      }
    }
  }

  /** A run that waits for the person too long makes way. */
  #isBusy(id: string, now: number): boolean {
    const running = this.#running.get(id);
    if (!running) return false;
    const { agent } = this.#host;
    const run = this.#list!.find(each => each.id === id)?.runs.find(each => each.id === running.run);
    if (run && now - run.startedAt > longestWaitMs && agent.needsAnswer(running.place))
      agent.stop(running.place);
    // Busy even when just told to stop: the next run can start at a due time after the turn has
    // ended.
    return true;
  }

  /**
   * Works for one that is switched off too, and leaves `nextRunAt` alone. An unknown id, or a run
   * under way, does nothing.
   */
  async runNow(id: string): Promise<void> {
    const automation = (await this.load()).find(each => each.id === id);
    if (automation && !this.#running.has(id)) await this.runAutomation(automation, Date.now());
  }

  /** Settles when its turn has begun: a long one holds up no other. */
  async runAutomation(automation: Automation, startedAt: number): Promise<void> {
    const { id, workspaceId } = automation;
    // `#running` is set only after `begin` settles; `#starting` covers the time until then, so two
    // calls don't begin two chats.
    if (this.#starting.has(id)) return;
    this.#starting.add(id);
    const run = crypto.randomUUID();
    try {
      const place = await this.#host.agent.begin(automation);
      // Set before the run is written, so that a turn which ends at once is still matched in
      // `turnEnded`.
      this.#running.set(id, { run, place });
      await this.#addRun(id, { id: run, startedAt, chatId: place.chatId });
    } catch (error) {
      console.warn(`[automations] “${automation.name}” did not start in ${workspaceId}:`, error);
      // A start that failed is kept as a run that is already finished, so it shows in the list and
      // doesn't count as cut off at the next load.
      const failed = { finishedAt: Date.now(), outcome: 'failed' } as const;
      await this.#addRun(id, { id: run, startedAt, chatId: '', ...failed });
    } finally {
      this.#starting.delete(id);
    }
  }

  #addRun(id: string, run: AutomationRun): Promise<void> {
    // Newest first: with 20 kept, a new one pushes out the last.
    return this.#change(list =>
      list.map(each => (each.id === id ? { ...each, runs: [run, ...each.runs].slice(0, mostRuns) } : each)),
    );
  }

  /** A turn of any chat ended. */
  async turnEnded({ workspaceId, chatId }: ChatPlace, outcome: TurnOutcome): Promise<void> {
    // Turns of chats that no automation began match nothing here and pass by. The place leads to
    // the run's id, and that id finds the entry, wherever newer runs have moved it.
    for (const [id, { run, place }] of this.#running) {
      if (place.workspaceId !== workspaceId || place.chatId !== chatId) continue;
      this.#running.delete(id);
      const ended = { finishedAt: Date.now(), outcome };
      await this.#change(list =>
        list.map(each =>
          each.id === id
            ? { ...each, runs: each.runs.map(one => (one.id === run ? { ...one, ...ended } : one)) }
            : each,
        ),
      );
    }
  }

  #update(id: string, change: Partial<Automation>): Promise<void> {
    return this.#change(list => list.map(each => (each.id === id ? { ...each, ...change } : each)));
  }
}

/**
 * A function, so the text is translated when it is needed and not when the module loads.
 */
const removedProject = () => tr('Its project was removed from kestro.');

function savedAutomation(input: AutomationInput, earlier: Automation | undefined): Automation {
  const now = Date.now();
  const { name, prompt, workspaceId, model, effort, schedule, enabled } = input;
  // Both are taken out of `kept`, because each is decided anew below. For a new automation the
  // fallback fills in an id and no runs.
  const { pausedReason, nextRunAt, ...kept } = earlier ?? {
    id: crypto.randomUUID(),
    createdAt: now,
    runs: [],
    pausedReason: undefined,
    nextRunAt: undefined,
  };
  // The time is counted afresh for a new one, another schedule or a switch from off to on.
  // Otherwise it stays: renaming an hourly one at 10:20 that is due at 11:00 leaves 11:00, while a
  // change to 30 minutes makes it 10:50.
  const isNew =
    nextRunAt === undefined ||
    JSON.stringify(earlier?.schedule) !== JSON.stringify(schedule) ||
    (enabled && !earlier?.enabled);
  // The reason for a pause is kept only while it stays off.
  return {
    ...kept,
    name: name.trim(),
    prompt: prompt.trim(),
    workspaceId,
    model,
    effort,
    schedule,
    enabled,
    updatedAt: now,
    nextRunAt: isNew ? nextRun(schedule, now) : nextRunAt,
    ...(pausedReason && !enabled && { pausedReason }),
  };
}
