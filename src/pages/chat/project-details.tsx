// What a person says of a project beside its name. The agent is told.
import { Button, Field, Input } from '@fluentui/react-components';
import { useState } from 'react';
import { kestro } from '#bridge/kestro.ts';
import { DialogFrame } from '#pages/shared/dialogs/dialog-frame.tsx';
import type { WorkspaceSummary } from '#shared/agent/projects.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';

/**
 * Edits four texts of one project and sends them off as one change. The fields write to a single
 * state object, and submitting passes the request to `run`, which the caller gives. The dialog
 * itself never waits for the answer.
 */
export function ProjectDetails({
  project,
  close,
  run,
}: {
  readonly project: WorkspaceSummary;
  readonly close: () => void;
  readonly run: (work: Promise<unknown>) => void;
}) {
  // Copied from the project when the dialog opens, so a later change to the project doesn't
  // overwrite what is being typed. Missing values become empty text, because each input must have
  // a string to show.
  const [details, setDetails] = useState({
    name: project.name,
    client: project.client ?? '',
    codename: project.codename ?? '',
    template: project.template ?? '',
  });
  // The key names both the state entry and the property sent on submit, so a field added here
  // needs an entry in the state above.
  const field = (key: keyof typeof details, label: string, hint?: string) => (
    <Field label={label} {...(hint && { hint })}>
      <Input value={details[key]} onChange={(_, { value }) => setDetails({ ...details, [key]: value })} />
    </Field>
  );
  const submit = () => {
    // All four texts go along, also those left as they were or emptied.
    run(kestro().request(IPC.changeProject, { workspaceId: project.id, ...details }));
    close();
  };
  return (
    <DialogFrame
      title={tr('Project Details')}
      width={460}
      look="chat-details"
      close={close}
      submit={submit}
      actions={
        <>
          <Button onClick={close}>{tr('Cancel')}</Button>
          <Button type="submit" appearance="primary">
            {tr('OK')}
          </Button>
        </>
      }
    >
      {field('name', tr('Name'))}
      {field('client', tr('Client'))}
      {field('codename', tr('Code name'), tr('Stands for the client or the matter in what others may read.'))}
      {field(
        'template',
        tr('Template'),
        tr('A file of the project from which the agent makes new documents, such as templates/Offer.dotx.'),
      )}
    </DialogFrame>
  );
}
