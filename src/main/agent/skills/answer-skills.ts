// Answers Settings ▸ Skills and the message box.
import { IPC } from '#shared/channels.ts';
import type { Messages } from '#shell/shell.ts';
import type { SkillEditing } from './editing/skill-editing.ts';
import type { SkillProject, Skills } from './skills.ts';

export interface SkillRooms {
  readonly skills: Skills;
  readonly editing: SkillEditing;
  readonly projectOf: (workspaceId: string | undefined) => SkillProject | undefined;
  /** The person put this skill into the project, or changed it there: the agent may follow it. */
  readonly addedToProject: (workspaceId: string | undefined, name: string) => Promise<void>;
}

/**
 * `rooms` is asked anew for each message and not here, so the answers can be registered before the
 * skills are ready.
 */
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
    // Comes after the save, so a draft that was refused marks nothing. It takes the name from the
    // saved skill, which may differ from the one in `ref`.
    if (scope === 'project') await addedToProject(workspaceId, saved.name);
    return saved;
  });
  messages.answer(IPC.deleteSkill, async ({ ref, workspaceId }) => {
    const { editing, projectOf } = await rooms();
    return editing.deleteSkill(ref, projectOf(workspaceId));
  });
  messages.answer(IPC.addSkillFiles, async ({ ref, workspaceId }, { window }) => {
    const { editing, projectOf, addedToProject } = await rooms();
    const changed = await editing.addSkillFiles(ref, projectOf(workspaceId), window);
    if (ref.scope === 'project') await addedToProject(workspaceId, ref.name);
    return changed;
  });
  messages.answer(IPC.copySkill, async ({ ref, to, replace, workspaceId }) => {
    const { editing, projectOf, addedToProject } = await rooms();
    // Source and target are the same project here, so a copy from one project into another can't
    // be asked for by this message.
    const project = projectOf(workspaceId);
    const copied = await editing.copySkill(ref, to, project, project, replace === true);
    // A conflict has no `name`. Nothing was copied then, so there is nothing to mark either.
    if (to === 'project' && 'name' in copied) await addedToProject(workspaceId, copied.name);
    return copied;
  });
  messages.answer(IPC.importSkill, async ({ from, to, replace, workspaceId }, { window }) => {
    const { editing, projectOf, addedToProject } = await rooms();
    // The first try opens the dialog. If it ends in a conflict, the page asks again with
    // `replace`, and the path kept from the first try is used without a second dialog. With no
    // path kept, the dialog opens again.
    const known = replace ? chosen : undefined;
    const done = await editing.importSkill(from, to, projectOf(workspaceId), window, replace === true, known);
    // The path is taken out before the result goes to the page. A closed dialog gives null, which
    // becomes an empty object here and so clears the kept path.
    const { path, ...result } = done ?? {};
    chosen = path;
    if (to === 'project' && 'name' in result) await addedToProject(workspaceId, result.name);
    // Null for a closed dialog is passed on as it is; otherwise the page gets the skill or the
    // conflict.
    return done && (result as Awaited<ReturnType<SkillEditing['copySkill']>>);
  });
  messages.answer(IPC.exportSkill, async ({ ref, workspaceId }, { window }) => {
    const { editing, projectOf } = await rooms();
    return editing.exportSkill(ref, projectOf(workspaceId), window);
  });
}
