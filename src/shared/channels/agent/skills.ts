// Channels of Settings ▸ Skills, and of the names that a message can call.
import type { SkillDraft, SkillInfo, SkillRef, SkillScope } from '#shared/agent/skills.ts';
import { event, request } from '#shared/channels/channel.ts';

interface InProject {
  /** There for the skills of a project. */
  readonly workspaceId?: string;
}

type Installed = SkillInfo | { readonly conflict: string };

export const skillChannels = {
  /** Those of all scopes; some may cover others of the same name. */
  listSkills: request<InProject, readonly SkillInfo[]>('skills:list'),
  skillsChanged: event<void>('skills:changed'),
  skillText: request<InProject & { readonly ref: SkillRef }, string>('skills:text'),
  saveSkill: request<
    InProject & { readonly draft: SkillDraft; readonly scope: SkillScope; readonly ref?: SkillRef },
    SkillInfo
  >('skills:save'),
  deleteSkill: request<InProject & { readonly ref: SkillRef }, void>('skills:delete'),
  /** Asks for files. */
  addSkillFiles: request<InProject & { readonly ref: SkillRef }, SkillInfo>('skills:add-files'),
  copySkill: request<
    InProject & { readonly ref: SkillRef; readonly to: SkillScope; readonly replace?: boolean },
    Installed
  >('skills:copy'),
  /** Asks for a file or folder; with `replace`, the one that was chosen last takes the place of the other. */
  importSkill: request<
    InProject & { readonly from: 'file' | 'folder'; readonly to: SkillScope; readonly replace?: boolean },
    Installed | null
  >('skills:import'),
  /** Asks where to; answers the file. */
  exportSkill: request<InProject & { readonly ref: SkillRef }, string | null>('skills:export'),
};
