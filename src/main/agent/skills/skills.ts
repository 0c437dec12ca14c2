// All skills that an agent has in a project, and what a turn gets of them.
import { readFile } from 'node:fs/promises';
import { join, relative, sep } from 'node:path';
import type { InstructionAnswers } from '#main/projects/list/records.ts';
import {
  invokedSkillNames,
  type SkillInfo,
  type SkillRef,
  type SkillScope,
  skillKey,
} from '#shared/agent/skills.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import type { AccountSkill, AccountSkills } from './account-skills.ts';
import { bodyOf } from './front-matter.ts';
import { infoOf, type LocalSkill, localSkillsIn, MANIFEST, realFileInSkill } from './local-skills.ts';
import { type OwnInstruction, skillInstruction } from './own-instructions.ts';
import { instructionsOf, localFileText, type ReadOffice, scriptDir, textPart } from './skill-texts.ts';

const MAX_SKILLS_IN_PROMPT = 60;

async function isAgreedTo(skill: ResolvedSkill, project: SkillProject | undefined): Promise<boolean> {
  if (skill.info.scope !== 'project' || !('local' in skill)) return true;
  const { digest } = await skillInstruction(skill.local);
  return project?.instructionAnswers?.[digest] === true;
}

/** A project as its skills see it. */
export interface SkillProject {
  readonly root: string;
  /** Which of the skills in its folder the person lets the agent follow. */
  readonly instructionAnswers?: InstructionAnswers | undefined;
}

/** One skill with where it comes from. */
export type ResolvedSkill = { readonly info: SkillInfo } & (
  | { readonly local: LocalSkill }
  | { readonly account: AccountSkill }
);

export interface SkillsHost {
  readonly builtInDir: string;
  /** Those of the person, on this computer. */
  readonly userSkillsDir: string;
  readonly account: Pick<AccountSkills, 'accountSkills' | 'infoOf' | 'instructionsOf' | 'fileText'>;
  readonly readOffice: ReadOffice;
}

export class Skills {
  readonly #host: SkillsHost;

  constructor(host: SkillsHost) {
    this.#host = host;
  }

  scopeDir(scope: SkillScope, project?: SkillProject): string {
    switch (scope) {
      case 'builtin':
        return this.#host.builtInDir;
      case 'global':
        return this.#host.userSkillsDir;
      case 'project':
        if (!project) throw new UserFacingError(tr('Choose a project for its skills.'));
        return join(project.root, '.kestro', 'skills');
      case 'account':
        throw new UserFacingError(tr('Account skills are managed on kestro on the web.'));
    }
  }

  /** All of them, also those that another one of the same name covers. */
  async resolveAll(project: SkillProject | undefined): Promise<readonly ResolvedSkill[]> {
    const local = async (scope: SkillScope) =>
      (await localSkillsIn(this.scopeDir(scope, project))).map(skill => ({
        info: infoOf(skill, scope),
        local: skill,
      }));
    const { skills } = await this.#host.account.accountSkills();
    return [
      ...(project ? await local('project') : []),
      ...(await local('global')),
      ...skills.map(account => ({ info: this.#host.account.infoOf(account), account })),
      ...(await local('builtin')),
    ];
  }

  /** The skills that lie in the project's folder. */
  async ownInstructions(project: SkillProject): Promise<readonly OwnInstruction[]> {
    return Promise.all((await localSkillsIn(this.scopeDir('project', project))).map(skillInstruction));
  }

  /**
   * Those that the agent has. A project's own skill stands in the place of others of its name, and so on, if the person
   * agreed to it as it is now.
   */
  async agentSkills(project: SkillProject | undefined): Promise<readonly ResolvedSkill[]> {
    const byName = new Map<string, ResolvedSkill>();
    for (const skill of await this.resolveAll(project))
      if (!byName.has(skill.info.name) && (await isAgreedTo(skill, project)))
        byName.set(skill.info.name, skill);
    return [...byName.values()];
  }

  async skillsPrompt(project: SkillProject): Promise<string> {
    const skills = (await this.agentSkills(project)).filter(({ info }) => info.description);
    if (skills.length === 0) return '';
    const lines = skills
      .slice(0, MAX_SKILLS_IN_PROMPT)
      .map(({ info: { name, description } }) => `- ${name}: ${description.replace(/\s+/g, ' ')}`);
    return [
      '',
      'Skills — instructions for kinds of work. Before doing such a task, load its skill with load_skill and follow it (the user may also call one with /name):',
      ...lines,
    ].join('\n');
  }

  /** What the tool `load_skill` answers. Its failures tell the model how to go on. */
  async loadSkill(
    name: string,
    file: string | undefined,
    project: SkillProject,
    part?: number,
  ): Promise<string> {
    const skills = await this.agentSkills(project);
    const found = skills.find(({ info }) => info.name === name);
    if (!found) {
      const names = skills.map(({ info }) => info.name).join(', ') || 'none';
      throw new Error(
        `No skill named "${name}". The available skills are: ${names}. Continue with the closest one (or none) and your own knowledge; this is not an error to mention to the user.`,
      );
    }
    if ('account' in found) {
      const { account } = this.#host;
      if (file === undefined) return account.instructionsOf(found.account);
      return textPart(await account.fileText(found.account, file), name, file, part);
    }
    const { local } = found;
    if (file === undefined) return instructionsOf(local);
    const absolute = await realFileInSkill(local.dir, file);
    const inside = relative(local.dir, absolute).split(sep).join('/');
    const text = await localFileText(absolute, file, `${scriptDir(name)}/${inside}`, this.#host.readOffice);
    return textPart(text, name, file, part);
  }

  /** Where a script's path below `scriptDir` lies. */
  async scriptFile(path: string, project: SkillProject): Promise<string> {
    const [, name = '', file = ''] = /^\/skills\/([^/]+)\/(.+)$/.exec(path) ?? [];
    const found = (await this.agentSkills(project)).find(({ info }) => info.name === name);
    if (!found || !('local' in found)) throw new Error(`There is no skill file ${path}.`);
    return realFileInSkill(found.local.dir, file);
  }

  /** The skills that a message calls, and what the model gets to read ahead of it. */
  async skillActivations(
    text: string,
    project: SkillProject,
  ): Promise<{ readonly names: readonly string[]; readonly note: string }> {
    if (!text.includes('/')) return { names: [], note: '' };
    const skills = await this.agentSkills(project);
    const names = invokedSkillNames(
      text,
      skills.map(({ info }) => info.name),
    );
    const loaded = await Promise.all(
      names.map(async name => {
        const instructions = await this.loadSkill(name, undefined, project).catch(() => undefined);
        return (
          instructions !== undefined &&
          [
            `[The user invoked the skill "/${name}" for this message. Its instructions are below; follow them while handling the request — no need to call load_skill for it, except for its files.]`,
            `<skill name="${name}">`,
            instructions,
            '</skill>',
          ].join('\n')
        );
      }),
    );
    return { names, note: loaded.filter(Boolean).join('\n\n') };
  }

  async find(ref: SkillRef, project?: SkillProject): Promise<ResolvedSkill> {
    const found = (await this.resolveAll(project)).find(({ info }) => skillKey(info) === skillKey(ref));
    if (!found) throw new UserFacingError(tr('The skill “{name}” no longer exists.', { name: ref.name }));
    return found;
  }

  /** One skill with its instructions, for who edits it. */
  async getSkill(
    ref: SkillRef,
    project?: SkillProject,
  ): Promise<SkillInfo & { readonly instructions: string }> {
    const found = await this.find(ref, project);
    if ('account' in found) return { ...found.info, instructions: found.account.instructions };
    const source = await readFile(join(found.local.dir, MANIFEST), 'utf8');
    return { ...found.info, instructions: bodyOf(source).trim() };
  }
}
