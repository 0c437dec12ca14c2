// A skill as a person writes it in the form, and the SKILL.md that comes of it.
import { isScalar, parseDocument } from 'yaml';
import { frontMatterOf } from '#main/agent/skills/front-matter.ts';
import { SKILL_DESCRIPTION_MAX_LENGTH, type SkillDraft, skillNameFrom } from '#shared/agent/skills.ts';
import { tr } from '#types/tr.ts';

const skillNameProblem = (name: string): string | undefined =>
  skillNameFrom(name) === name && name
    ? undefined
    : tr('Give it a name of small letters, digits and hyphens, such as monthly-report.');

/** Why the draft can't be kept, in a sentence. */
export function skillDraftProblem({ name, description, instructions }: SkillDraft): string | undefined {
  const problem = skillNameProblem(name);
  if (problem) return problem;
  if (!description.trim()) return tr('Describe when kestro should use it — that’s how it picks the skill.');
  if (description.length > SKILL_DESCRIPTION_MAX_LENGTH)
    return tr('Keep the description under {limit} characters.', { limit: SKILL_DESCRIPTION_MAX_LENGTH });
  return instructions.trim() ? undefined : tr('Write the instructions kestro should follow.');
}

/** What else the present file says of the skill stays, in its place. */
export function skillMarkdown({ name, description, instructions }: SkillDraft, existing?: string): string {
  const kept = parseDocument(frontMatterOf(existing ?? '') ?? '');
  const isUsable = kept.errors.length === 0 && !isScalar(kept.contents);
  const yaml = isUsable ? kept : parseDocument('');
  yaml.set('name', name);
  yaml.set('description', description.trim());
  return `---\n${yaml.toString({ lineWidth: 0 }).trimEnd()}\n---\n\n${instructions.trim()}\n`;
}
