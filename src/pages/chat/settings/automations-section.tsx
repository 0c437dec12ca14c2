// Settings ▸ Automations: what an agent does by itself, and how it went.

import { Button, Link } from '@fluentui/react-components';
import { useEffect, useState } from 'react';
import { kestro } from '#bridge/kestro.ts';
import { FormPane } from '#pages/shared/dialogs/forms/form-pane.tsx';
import { region } from '#pages/shared/settings/settings.ts';
import type { SettingsSection } from '#pages/shared/settings/settings-section.ts';
import type { Automation, AutomationRun } from '#shared/agent/automations.ts';
import type { WorkspaceSummary } from '#shared/agent/projects.ts';
import type { ModelSettings } from '#shared/channels/agent/models.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';
import { automationFrom, automationGroups } from './automation-form.ts';
import { FormEditor } from './form-editor.tsx';
import { ListedRow } from './listed-row.tsx';
import { RemoveButton } from './remove-button.tsx';
import { scheduleText } from './schedule-text.ts';
import { useAsking } from './use-asking.ts';

/**
 * Lists the automations and lets the person add, edit, run, pause and delete them. The page loads
 * automations, projects and model settings together, and shows either the list or a form in its
 * place. Rows and the form send their requests themselves and leave the page's list untouched; it
 * changes when the event with the new list arrives. Below the list stand two switches from the
 * model settings.
 */
export const automationsSection: SettingsSection = {
  id: 'automations',
  title: tr('Automations'),
  icon: 'CalendarClock',
  body: AutomationsPage,
};

/**
 * A new automation needs a project and the model settings to fill its form, so the button for it
 * stays disabled until both are there.
 */
function AutomationsPage() {
  const [list, setList] = useState<readonly Automation[]>([]);
  const [projects, setProjects] = useState<readonly WorkspaceSummary[]>([]);
  const [models, setModels] = useState<ModelSettings>();
  // Undefined shows the list, 'new' an empty form, and an automation its own form. That one is
  // kept as it was when Edit was clicked, whatever the list does meanwhile.
  const [edited, setEdited] = useState<Automation | 'new'>();
  const { ask, problem } = useAsking();
  useEffect(() => {
    const bridge = kestro();
    // Each answer sets its own state, so one failed request doesn't keep the others from being
    // shown. Waiting for all of them together only serves to report the failure in one place.
    const asked = [
      bridge.request(IPC.listAutomations, undefined).then(setList),
      bridge.request(IPC.listProjects, undefined).then(setProjects),
      bridge.request(IPC.modelSettings, undefined).then(setModels),
    ];
    void ask(Promise.all(asked));
    // Automations and model settings follow their events. The projects are read once, when the
    // page opens.
    const ends = [bridge.on(IPC.automationsChanged, setList), bridge.on(IPC.modelSettingsChanged, setModels)];
    return () => {
      for (const end of ends) end();
    };
  }, [ask]);
  // The form needs the models for its choices. If Edit is clicked before they have come, the list
  // stays until they arrive, and then the form opens.
  if (edited && models) {
    // The form's functions know a new automation as undefined, not as 'new'.
    const automation = edited === 'new' ? undefined : edited;
    return (
      <FormEditor
        title={automation ? tr('Edit {name}', { name: automation.name }) : tr('Add an Automation')}
        groups={automationGroups(automation, projects, models)}
        save={values => kestro().request(IPC.saveAutomation, automationFrom(values, automation))}
        close={() => setEdited(undefined)}
      />
    );
  }
  return (
    <div className="chat-connect">
      <p>
        {tr(
          'An agent can do a task by itself, again and again, while kestro runs. Each run is a chat of its project, where you see and can undo what it did.',
        )}
      </p>
      {problem && <p role="alert">{problem}</p>}
      {list.length > 0 && (
        <ul className="settings-list">
          {list.map(automation => (
            <AutomationRow
              key={automation.id}
              automation={automation}
              project={projects.find(({ id }) => id === automation.workspaceId)}
              edit={() => setEdited(automation)}
            />
          ))}
        </ul>
      )}
      <div className="chat-buttons">
        <Button disabled={projects.length === 0 || !models} onClick={() => setEdited('new')}>
          {tr('Add an Automation…')}
        </Button>
      </div>
      {projects.length === 0 && <p>{tr('First make a project in the chat.')}</p>}
      {models && (
        <FormPane
          groups={[
            {
              fields: [
                {
                  id: 'runsUnseen',
                  label: tr('Go on working when all windows are closed'),
                  kind: 'switch',
                  value: models.runsUnseen,
                },
                {
                  id: 'opensAtLogin',
                  label: tr('Start kestro when I log in'),
                  kind: 'switch',
                  value: models.opensAtLogin,
                },
              ],
            },
          ]}
          take={changed => void ask(kestro().request(IPC.changeModelSettings, changed))}
        />
      )}
    </div>
  );
}

/**
 * The switch sends the whole automation back with only `enabled` changed. A reason for a pause
 * takes the place of the schedule, the project and the next run.
 */
function AutomationRow({
  automation,
  project,
  edit,
}: {
  readonly automation: Automation;
  /**
   * Undefined when no project in the page's list has the automation's id. Its name is then left
   * out, and Run Now is disabled.
   */
  readonly project: WorkspaceSummary | undefined;
  readonly edit: () => void;
}) {
  // Each row has its own, so that a failure is told under the automation that it concerns.
  const { ask, problem } = useAsking();
  const { id, name, enabled, schedule, pausedReason, nextRunAt, runs } = automation;
  // Only the first run in the list is looked at. Without an end it counts as still going, which
  // keeps Run Now disabled; an automation that has never run isn't running.
  const isRunning = runs[0] !== undefined && runs[0].finishedAt === undefined;
  // False when the automation is off or has no next run. The filter then drops it, along with a
  // missing project name, so that no separator is left over: three parts give two dots, the
  // schedule alone gives none.
  const next = enabled && nextRunAt !== undefined && tr('next {time}', { time: timeText(nextRunAt) });
  return (
    <ListedRow
      name={name}
      told={pausedReason ?? [scheduleText(schedule), project?.name, next].filter(Boolean).join(' · ')}
      isOn={enabled}
      turn={on => void ask(kestro().request(IPC.saveAutomation, { ...automation, enabled: on }))}
      actions={
        <>
          <Button
            size="small"
            disabled={isRunning || !project}
            onClick={() => void ask(kestro().request(IPC.runAutomation, { id }))}
          >
            {isRunning ? tr('Running…') : tr('Run Now')}
          </Button>
          <Button size="small" onClick={edit}>
            {tr('Edit…')}
          </Button>
          <RemoveButton remove={() => void ask(kestro().request(IPC.deleteAutomation, { id }))} />
        </>
      }
    >
      {problem && <p role="alert">{problem}</p>}
      {runs.length > 0 && (
        <details>
          <summary>{tr('Last runs')}</summary>
          {runs.map(run => (
            <Run key={run.id} run={run} workspaceId={automation.workspaceId} />
          ))}
        </details>
      )}
    </ListedRow>
  );
}

/**
 * Weekday, hour and minute, written the way of the region that the settings give.
 */
const timeText = (time: number) =>
  new Date(time).toLocaleString(region(), { weekday: 'short', hour: '2-digit', minute: '2-digit' });

/**
 * A run without an outcome is shown as still running. The link is there only if the run has a
 * chat, and it needs the project's id as well, which the run itself isn't asked for. If the chat
 * can't be shown, the error goes to the console.
 */
function Run({ run, workspaceId }: { readonly run: AutomationRun; readonly workspaceId: string }) {
  // The keys are the outcomes as the run records them; the texts are what the person reads.
  const outcomes = { done: tr('Done'), failed: tr('Failed'), stopped: tr('Stopped') };
  const { startedAt, outcome, chatId } = run;
  const started = new Date(startedAt).toLocaleString(region(), { dateStyle: 'medium', timeStyle: 'short' });
  return (
    <p>
      {started} · {outcome ? outcomes[outcome] : tr('Running…')}{' '}
      {chatId && (
        <Link
          onClick={() => void kestro().request(IPC.showChat, { workspaceId, chatId }).catch(console.error)}
        >
          {tr('Open the chat')}
        </Link>
      )}
    </p>
  );
}
