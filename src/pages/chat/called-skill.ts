// The name of a skill that the person is writing behind a slash.
import type { SkillInfo } from '#shared/agent/skills.ts';

export interface CalledSkill {
  /** Where the slash stands. */
  readonly from: number;
  readonly to: number;
  readonly typed: string;
}

/** Nothing unless the caret stands behind a slash that begins a word. */
export function calledAt(draft: string, caret: number): CalledSkill | undefined {
  const found = /(?:^|\s)\/([\p{L}\p{N}\p{M}-]*)$/u.exec(draft.slice(0, caret));
  const typed = found?.[1];
  return typed === undefined ? undefined : { from: caret - typed.length - 1, to: caret, typed };
}

const mostShown = 8;

/** Those whose name begins so come first; each name once, since a message calls it by its name alone. */
export function matchingSkills(skills: readonly SkillInfo[], typed: string): readonly SkillInfo[] {
  const sought = typed.toLowerCase();
  const names = new Set<string>();
  const found = skills.filter(({ name }) => {
    const isNew = !names.has(name);
    names.add(name);
    return isNew && name.includes(sought);
  });
  const begins = ({ name }: SkillInfo) => Number(name.startsWith(sought));
  return found.sort((one, other) => begins(other) - begins(one)).slice(0, mostShown);
}

export function withCall(
  draft: string,
  { from, to }: CalledSkill,
  name: string,
): { readonly draft: string; readonly caret: number } {
  const call = `/${name} `;
  return { draft: draft.slice(0, from) + call + draft.slice(to).trimStart(), caret: from + call.length };
}
