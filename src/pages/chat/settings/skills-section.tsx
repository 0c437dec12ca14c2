// Settings ▸ Skills: the ways of working that an agent knows, and those that the person teaches it.
import { Button, Select } from '@fluentui/react-components';
import { useCallback, useEffect, useState } from 'react';
import { kestro } from '#bridge/kestro.ts';
import { skillPurpose } from '#pages/chat/skill-purpose.ts';
import type { FormGroup } from '#pages/shared/dialogs/forms/form.ts';
import type { SettingsSection } from '#pages/shared/settings/settings-section.ts';
import type { WorkspaceSummary } from '#shared/agent/projects.ts';
import { type SkillInfo, type SkillScope, skillKey } from '#shared/agent/skills.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';
import { FormEditor } from './form-editor.tsx';
import { ListedRow } from './listed-row.tsx';
import { RemoveButton } from './remove-button.tsx';
import { useAsking } from './use-asking.ts';

export const skillsSection: SettingsSection = {
  id: 'skills',
  title: tr('Skills'),
  icon: 'Lightbulb',
  body: SkillsPage,
};

interface Edited {
  readonly skill?: SkillInfo;
  readonly instructions: string;
}

/** Installing may meet a skill of the same name: the person is asked before it goes. */
type Install = (replace: boolean) => Promise<SkillInfo | { readonly conflict: string } | null>;

function SkillsPage() {
  const [skills, setSkills] = useState<readonly SkillInfo[]>([]);
  const [projects, setProjects] = useState<readonly WorkspaceSummary[]>([]);
  const [workspaceId, setWorkspaceId] = useState('');
  const [edited, setEdited] = useState<Edited>();
  const [conflict, setConflict] = useState<{ readonly name: string; readonly install: Install }>();
  const { ask, problem } = useAsking();
  const place = workspaceId ? { workspaceId } : {};
  const own: SkillScope = workspaceId ? 'project' : 'global';
  const load = useCallback(
    () =>
      ask(
        kestro()
          .request(IPC.listSkills, workspaceId ? { workspaceId } : {})
          .then(setSkills),
      ),
    [ask, workspaceId],
  );
  useEffect(() => {
    void load();
    return kestro().on(IPC.skillsChanged, () => void load());
  }, [load]);
  useEffect(() => {
    void kestro().request(IPC.listProjects, undefined).then(setProjects, console.error);
  }, []);
  const install = (work: Install, replace = false) => {
    setConflict(undefined);
    void ask(
      work(replace).then(done => {
        if (done && 'conflict' in done) setConflict({ name: done.conflict, install: work });
      }),
    );
  };
  const bring = (from: 'file' | 'folder') =>
    install(replace => kestro().request(IPC.importSkill, { from, to: own, replace, ...place }));
  if (edited) {
    const { skill, instructions } = edited;
    return (
      <FormEditor
        title={skill ? tr('Edit {name}', { name: skill.name }) : tr('Write a Skill')}
        groups={draftGroups(skill, instructions)}
        save={values => {
          const text = (id: string) => String(values[id]);
          const draft = {
            name: text('name'),
            description: text('description'),
            instructions: text('instructions'),
          };
          return kestro().request(IPC.saveSkill, {
            draft,
            scope: skill?.scope ?? own,
            ...(skill && { ref: refOf(skill) }),
            ...place,
          });
        }}
        close={() => setEdited(undefined)}
      />
    );
  }
  const edit = (skill: SkillInfo) =>
    void ask(
      kestro()
        .request(IPC.skillText, { ref: refOf(skill), ...place })
        .then(instructions => setEdited({ skill, instructions })),
    );
  return (
    <div className="chat-connect">
      <p>
        {tr(
          'A skill tells an agent how a kind of work is done. It loads one by itself when it fits, or when you write a slash and its name.',
        )}
      </p>
      <Select
        aria-label={tr('Whose skills')}
        value={workspaceId}
        onChange={(_, { value }) => setWorkspaceId(value)}
      >
        <option value="">{tr('For all my work on this computer')}</option>
        {projects.map(({ id, name }) => (
          <option key={id} value={id}>
            {tr('For the project “{name}”', { name })}
          </option>
        ))}
      </Select>
      <div className="chat-buttons">
        <Button onClick={() => setEdited({ instructions: '' })}>{tr('Write a Skill…')}</Button>
        <Button onClick={() => bring('file')}>{tr('Bring a File…')}</Button>
        <Button onClick={() => bring('folder')}>{tr('Bring a Folder…')}</Button>
      </div>
      {problem && <p role="alert">{problem}</p>}
      {conflict && (
        <div className="chat-question" role="alert">
          <p>{tr('There is a skill “{name}” already.', { name: conflict.name })}</p>
          <div className="chat-buttons">
            <Button size="small" onClick={() => install(conflict.install, true)}>
              {tr('Replace It')}
            </Button>
            <Button size="small" appearance="primary" onClick={() => setConflict(undefined)}>
              {tr('Keep It')}
            </Button>
          </div>
        </div>
      )}
      <ul className="settings-list">
        {skills.map(skill => (
          <Skill key={skillKey(skill)} {...{ skill, place, own, install, edit }} />
        ))}
      </ul>
    </div>
  );
}

const refOf = ({ scope, name }: SkillInfo) => ({ scope, name });

function Skill({
  skill,
  place,
  own,
  install,
  edit,
}: {
  readonly skill: SkillInfo;
  readonly place: { readonly workspaceId?: string };
  /** To where copies go. */
  readonly own: SkillScope;
  readonly install: (work: Install) => void;
  readonly edit: (skill: SkillInfo) => void;
}) {
  const { ask, problem } = useAsking();
  const { scope, name, files } = skill;
  const about = { ref: refOf(skill), ...place };
  const scopes: Readonly<Record<SkillScope, string>> = {
    builtin: tr('comes with kestro'),
    global: tr('on this computer'),
    project: tr('in this project'),
    account: tr('in your account'),
  };
  const isOwn = scope === 'global' || scope === 'project';
  return (
    <ListedRow
      name={`/${name}`}
      told={
        <>
          {skill.problem ?? skillPurpose(skill)}
          <br />
          {scopes[scope]}
          {files.length > 0 &&
            ` · ${files.length === 1 ? tr('1 file') : tr('{count} files', { count: files.length })}`}
        </>
      }
      actions={
        <>
          {isOwn && (
            <Button size="small" onClick={() => edit(skill)}>
              {tr('Edit…')}
            </Button>
          )}
          {isOwn && (
            <Button size="small" onClick={() => void ask(kestro().request(IPC.addSkillFiles, about))}>
              {tr('Add Files…')}
            </Button>
          )}
          {scope !== own && scope !== 'account' && (
            <Button
              size="small"
              onClick={() =>
                install(replace => kestro().request(IPC.copySkill, { ...about, to: own, replace }))
              }
            >
              {own === 'project' ? tr('Copy to This Project') : tr('Copy to Change It')}
            </Button>
          )}
          {scope !== 'account' && (
            <Button size="small" onClick={() => void ask(kestro().request(IPC.exportSkill, about))}>
              {tr('Export…')}
            </Button>
          )}
          {isOwn && (
            <RemoveButton
              sureLabel={tr('Move to the Trash')}
              remove={() => void ask(kestro().request(IPC.deleteSkill, about))}
            />
          )}
        </>
      }
    >
      {problem && <p role="alert">{problem}</p>}
    </ListedRow>
  );
}

const draftGroups = (skill: SkillInfo | undefined, instructions: string): readonly FormGroup[] => [
  {
    fields: [
      { id: 'name', label: tr('Name, as in /monthly-report'), kind: 'text', value: skill?.name ?? '' },
      {
        id: 'description',
        label: tr('When it is of use'),
        kind: 'text',
        value: skill?.description ?? '',
        lines: 3,
      },
      { id: 'instructions', label: tr('What to do'), kind: 'text', value: instructions, lines: 14 },
    ],
  },
];
