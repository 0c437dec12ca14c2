// What a skill is for, as the person reads it. Those of the application describe themselves to the agent in English.
import type { SkillInfo } from '#shared/agent/skills.ts';
import { tr } from '#types/tr.ts';

const builtIn: Readonly<Record<string, string>> = {
  'build-workbook': tr(
    'Builds workbooks that calculate, such as budgets and forecasts, so that others can follow them.',
  ),
  'make-presentation': tr('Makes presentations that tell one story, in the design of your own template.'),
  proofread: tr('Finds faults in spelling, grammar and wording, and leaves what is said as it is.'),
  'summarize-sources': tr('Sums up or compares what several files say, with the place of each statement.'),
  'write-report': tr(
    'Writes longer documents, such as reports and minutes, with the styles of the document.',
  ),
};

export const skillPurpose = ({ scope, name, description }: SkillInfo): string =>
  (scope === 'builtin' ? builtIn[name] : undefined) ?? description;
