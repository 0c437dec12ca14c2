/*
 * Checks the automations' schedule arithmetic, their list with its file, and the text of the tray
 * icon, without a real agent or clock. `roomWith` builds an `Automations` around a fake agent that
 * records which projects it began in and which chats it was told to stop. The tests hand `tick` a
 * time of their own and report the end of a turn through `turnEnded`, so hours pass at once. Each
 * room has its own file unless a test passes one in, which stands for a restart of the
 * application.
 */
import assert from 'node:assert/strict';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import type { Automation, AutomationInput, Schedule } from '#shared/agent/automations.ts';
import type { ChatSummary, WorkspaceSummary } from '#shared/agent/projects.ts';
import type { ChatPlace } from '#shared/chat/events.ts';
import { Automations } from './automations.ts';
import { nextRun } from './next-run.ts';
import { trayContent } from './tray-content.ts';

const folder = mkdtempSync(join(tmpdir(), 'kestro-automations-'));
after(() => rmSync(folder, { recursive: true, force: true }));
// A zone whose clocks change: on 29 March and 25 October in 2026. The times in the cases below
// carry no offset, so they are read in this zone.
process.env.TZ = 'Europe/Vienna';

/**
 * A valid input that the tests vary by spreading it. The spaces around the name are there to be
 * trimmed.
 */
const input: AutomationInput = {
  name: ' Weekly ',
  prompt: 'Update the figures.',
  workspaceId: 'plans',
  model: 'claude-haiku-5-5',
  effort: 'low',
  schedule: { kind: 'interval', everyMinutes: 60 },
  enabled: true,
};
let files = 0;

/**
 * Pass the `file` of an earlier room to read what that one kept.
 */
function roomWith(file = join(folder, `${++files}.json`)) {
  const projects = new Set(['plans', 'other']);
  const begun: string[] = [];
  const stopped: string[] = [];
  const automations = new Automations({
    file,
    changed: () => {},
    agent: {
      // Looked up anew at each call, so a test removes a project by deleting it from `projects`.
      hasProject: id => projects.has(id),
      async begin({ workspaceId }) {
        begun.push(workspaceId);
        // Chats are numbered as they begin: the first is `chat-1`.
        return { workspaceId, chatId: `chat-${begun.length}` };
      },
      // With each chat waiting for an answer, the age of a run alone decides whether it is
      // stopped.
      needsAnswer: () => true,
      stop: ({ chatId }) => void stopped.push(chatId),
    },
  });
  after(() => automations.close());
  return { automations, projects, begun, stopped, file };
}

test('a time of day is the same on each chosen day, also when the clocks change', () => {
  const at = (text: string) => new Date(text).getTime();
  const daily = (time: string, ...days: number[]): Schedule => ({ kind: 'daily', time, days });
  // Each case is a schedule, the time now and the time expected. 2 March 2026 is a Monday: at
  // exactly 09:00 the next run is a week off, a second earlier it is the same day. The third goes
  // from Friday over the change of clocks to Monday, the fourth has no days chosen and so takes
  // the next day. In the last, one minute is raised to the shortest interval, five.
  const cases: readonly [Schedule, string, string][] = [
    [daily('09:00', 1), '2026-03-02T09:00:00', '2026-03-09T09:00:00'],
    [daily('09:00', 1), '2026-03-02T08:59:59', '2026-03-02T09:00:00'],
    [daily('07:30', 1, 2, 3, 4, 5), '2026-03-27T08:00:00', '2026-03-30T07:30:00'],
    [daily('07:30'), '2026-10-24T08:00:00', '2026-10-25T07:30:00'],
    [{ kind: 'interval', everyMinutes: 1 }, '2026-03-02T09:00:00', '2026-03-02T09:05:00'],
  ];
  for (const [schedule, now, next] of cases)
    assert.equal(new Date(nextRun(schedule, at(now))).toString(), new Date(next).toString());
});

test('what is wrong is told before anything is kept', async () => {
  const { automations, projects } = roomWith();
  const daily = { kind: 'daily', time: '07:30', days: [1] } as const;
  // The case with the unknown kind of schedule also has an empty name, and still expects to hear
  // about the time: the schedule comes first there.
  const cases: readonly [Partial<AutomationInput>, RegExp][] = [
    [{ name: ' ' }, /Give the automation a name/],
    [{ prompt: '' }, /Describe what/],
    [{ workspaceId: 'gone' }, /Pick the project/],
    [{ schedule: { kind: 'interval', everyMinutes: 0 } }, /Enter how often/],
    [{ schedule: { kind: 'interval', everyMinutes: 4 } }, /at least 5 minutes/],
    [{ schedule: { ...daily, time: '7:30' } }, /Pick a time/],
    [{ schedule: { ...daily, time: '24:00' } }, /Pick a time/],
    [{ schedule: { ...daily, days: [] } }, /at least one day/],
    [{ name: '', schedule: { kind: 'cron' } as never }, /Pick a time/],
    [{ model: 'odd' }, /Unknown model/],
    [{ effort: 'odd' }, /Unknown effort/],
  ];
  for (const [change, message] of cases)
    await assert.rejects(automations.saveAutomation({ ...input, ...change }), { message });
  // The eleven failures above left nothing in the list.
  assert.deepEqual(await automations.load(), []);
  // What is switched off may name a project that doesn't exist.
  await automations.saveAutomation({ ...input, enabled: false, workspaceId: 'gone' });
  projects.clear();
});

test('runs start when they are due, one at a time, and missed ones aren’t made up for', async () => {
  const { automations, begun, stopped, file } = roomWith();
  const { id, name, nextRunAt } = await automations.saveAutomation(input);
  assert.equal(name, 'Weekly');
  const hour = 60 * 60_000;
  // Three hours and a millisecond past the due time, so several hourly runs were missed.
  const later = nextRunAt! + 3 * hour + 1;
  await automations.tick(later);
  await automations.tick(later + hour);
  // The second pass was due too, but the first run is still under way, so nothing new begins. Its
  // time moves on all the same: from `later` plus one hour to `later` plus two.
  assert.deepEqual(begun, ['plans']);
  const first = async () => (await automations.load()).find(each => each.id === id)!;
  assert.equal((await first()).nextRunAt, later + 2 * hour);

  // Nobody answered its question for a day.
  await automations.tick(later + 25 * hour);
  assert.deepEqual(stopped, ['chat-1']);
  // Being told to stop doesn't end a run here; the report of the turn's end does. Only then can
  // the pass an hour later begin the second one.
  await automations.turnEnded({ workspaceId: 'plans', chatId: 'chat-1' }, 'stopped');
  await automations.tick(later + 26 * hour);
  assert.equal(begun.length, 2);
  assert.deepEqual(
    (await first()).runs.map(({ outcome }) => outcome),
    [undefined, 'stopped'],
  );
  await automations.turnEnded({ workspaceId: 'plans', chatId: 'chat-2' }, 'done');
  // Neither call finds a run under way, but the second finds the first one starting and does
  // nothing.
  await Promise.all([automations.runNow(id), automations.runNow(id)]);
  assert.equal(begun.length, 3);

  // The third run never ended. A new instance on the same file finds it open and closes it as
  // stopped, in memory and on disk.
  const [again] = await roomWith(file).automations.load();
  assert.equal(again!.runs[0]!.outcome, 'stopped');
  assert.match(readFileSync(file, 'utf8'), /"outcome": "stopped"/);
});

test('a removed project switches its automation off until it gets another one', async () => {
  const { automations, projects, begun } = roomWith();
  const { id } = await automations.saveAutomation(input);
  projects.delete('plans');
  // The first run is due an hour from now, so two hours ahead is past it.
  await automations.tick(Date.now() + 2 * 60 * 60_000);
  const [paused] = (await automations.load()) as [Automation];
  assert.deepEqual([paused.enabled, paused.pausedReason], [false, 'Its project was removed from kestro.']);
  // Switched on again, it still needs a project that exists.
  await assert.rejects(automations.saveAutomation({ ...input, id }), /Pick the project/);
  // `paused` is switched off, yet the save switches it on, because another project removes the
  // reason for the pause. No run has begun through all this.
  const moved = await automations.saveAutomation({ ...paused, workspaceId: 'other' });
  assert.deepEqual([moved.enabled, moved.pausedReason, begun.length], [true, undefined, 0]);
});

test('a clock that was set back doesn’t hold an automation up', async () => {
  const { automations } = roomWith();
  await automations.saveAutomation(input);
  const longAgo = Date.now() - 1000 * 24 * 60 * 60_000;
  // The kept time lies about 1000 days ahead of this clock. It is counted anew from the clock, an
  // hour on, and nothing starts.
  await automations.tick(longAgo);
  assert.equal((await automations.load())[0]!.nextRunAt, longAgo + 60 * 60_000);
});

test('the icon among running programs names the chats that work, and who waits for the person', () => {
  // The casts leave out the fields that `trayContent` doesn't read.
  const chat = { id: 'c', title: 'Sum up', running: true } as ChatSummary;
  const project = (chats: readonly ChatSummary[]) =>
    [{ id: 'p', name: 'Reports', chats }] as unknown as readonly WorkspaceSummary[];
  const shown: ChatPlace[] = [];
  const host = {
    bringUp: async () => {},
    quit: async () => {},
    focusChat: async (place: ChatPlace) => void shown.push(place),
  };
  // The second chat neither works nor waits nor is unread, so it gets no line in the menu.
  const { tooltip, asks, items } = trayContent(project([chat, { ...chat, id: 'd', running: false }]), host);
  assert.deepEqual([tooltip, asks], ['One chat is at work', false]);
  assert.deepEqual(
    items.map(item => item?.label),
    ['Open kestro', undefined, 'Reports: Sum up (works)', undefined, 'Quit kestro'],
  );
  // Index 2 is the chat's line, after `Open kestro` and the gap.
  items[2]!.click();
  assert.deepEqual(shown, [{ workspaceId: 'p', chatId: 'c' }]);
  assert.equal(trayContent(project([{ ...chat, needsApproval: true }]), host).asks, true);
});
