// Skills: instructions for one kind of work, with files beside them, which an agent loads when it needs them.

/** From the one that wins when two have a skill of the same name. */
const SKILL_SCOPES = ['project', 'global', 'account', 'builtin'] as const;
export type SkillScope = (typeof SKILL_SCOPES)[number];

export interface SkillRef {
  readonly scope: SkillScope;
  readonly name: string;
}

export interface SkillInfo extends SkillRef {
  /** When the agent uses it. */
  readonly description: string;
  readonly files: readonly string[];
  /** Why the agent can't use it by itself. */
  readonly problem?: string;
}

export interface SkillDraft {
  readonly name: string;
  readonly description: string;
  readonly instructions: string;
}

export const SKILL_DESCRIPTION_MAX_LENGTH = 1024;
const longestName = 64;

export const skillKey = ({ scope, name }: SkillRef): string => `${scope}:${name}`;

/** Small letters, digits and hyphens, as people write them behind a slash; empty when nothing can stay. */
export const skillNameFrom = (text: string): string =>
  text
    .normalize('NFC')
    .toLowerCase()
    .replace(/[^\p{L}\p{N}\p{M}]+/gu, '-')
    .replace(/^-+|-+$/g, '')
    .slice(0, longestName)
    .replace(/-+$/, '');

/** The skills that a message calls with a slash and their name, each once. */
export function invokedSkillNames(text: string, names: readonly string[]): readonly string[] {
  const called = [...text.matchAll(/(?<=^|[\s("'“„])\/([\p{L}\p{N}\p{M}-]+)/gu)].map(([, name]) => name!);
  return [...new Set(called)].filter(name => names.includes(name));
}
