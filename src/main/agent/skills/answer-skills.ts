// Answers Settings ▸ Skills and the message box.
import { IPC } from '#shared/channels.ts';
import type { Messages } from '#shell/shell.ts';
import type { SkillEditing } from './editing/skill-editing.ts';
import type { SkillProject, Skills } from './skills.ts';

export interface SkillRooms {
  readonly skills: Skills;
  readonly editing: SkillEditing;
  readonly projectOf: (workspaceId: string | undefined) => SkillProject | undefined;
  /** The person put a skill into the project: whether its skills count is to be asked again, should it have been denied. */
  readonly addedToProject: (workspaceId: string | undefined) => Promise<void>;
}

export function answerSkills(messages: Pick<Messages, 'answer'>, rooms: () => Promise<SkillRooms>): void {
  /** What was chosen and had the name of another one: a page can't name a file by itself. */
  let chosen: string | undefined;
  messages.answer(IPC.listSkills, async ({ workspaceId }) => {
    const { skills, projectOf } = await rooms();
    return (await skills.resolveAll(projectOf(workspaceId))).map(({ info }) => info);
  });
  messages.answer(IPC.skillText, async ({ ref, workspaceId }) => {
    const { skills, projectOf } = await rooms();
    return (await skills.getSkill(ref, projectOf(workspaceId))).instructions;
  });
  messages.answer(IPC.saveSkill, async ({ draft, scope, ref, workspaceId }) => {
    const { editing, projectOf, addedToProject } = await rooms();
    const saved = await editing.saveSkill(draft, scope, projectOf(workspaceId), ref);
    if (scope === 'project') await addedToProject(workspaceId);
    return saved;
  });
  messages.answer(IPC.deleteSkill, async ({ ref, workspaceId }) => {
    const { editing, projectOf } = await rooms();
    return editing.deleteSkill(ref, projectOf(workspaceId));
  });
  messages.answer(IPC.addSkillFiles, async ({ ref, workspaceId }, { window }) => {
    const { editing, projectOf } = await rooms();
    return editing.addSkillFiles(ref, projectOf(workspaceId), window);
  });
  messages.answer(IPC.copySkill, async ({ ref, to, replace, workspaceId }) => {
    const { editing, projectOf, addedToProject } = await rooms();
    const project = projectOf(workspaceId);
    const copied = await editing.copySkill(ref, to, project, project, replace === true);
    if (to === 'project') await addedToProject(workspaceId);
    return copied;
  });
  messages.answer(IPC.importSkill, async ({ from, to, replace, workspaceId }, { window }) => {
    const { editing, projectOf, addedToProject } = await rooms();
    const known = replace ? chosen : undefined;
    const done = await editing.importSkill(from, to, projectOf(workspaceId), window, replace === true, known);
    const { path, ...result } = done ?? {};
    chosen = path;
    if (done && to === 'project') await addedToProject(workspaceId);
    return done && (result as Awaited<ReturnType<SkillEditing['copySkill']>>);
  });
  messages.answer(IPC.exportSkill, async ({ ref, workspaceId }, { window }) => {
    const { editing, projectOf } = await rooms();
    return editing.exportSkill(ref, projectOf(workspaceId), window);
  });
}
