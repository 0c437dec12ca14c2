// The tool with which an agent reads a skill, when its work is of that kind.
import { z } from 'zod';
import { fail, ok, type ToolDefinition, tool } from '#main/agent/tools/contract/tool.ts';
import type { SkillProject, Skills } from './skills.ts';

export const loadSkillTool = (skills: Pick<Skills, 'loadSkill'>, project: SkillProject): ToolDefinition =>
  tool(
    'load_skill',
    'Loads the instructions of a skill, or one of its files as text.',
    {
      name: z.string().describe('As the list of skills names it'),
      file: z.string().optional().describe('A path from the skill’s list of files'),
      part: z.number().optional().describe('Of a long file, from 1'),
    },
    ({ name, file, part }) => skills.loadSkill(name, file, project, part).then(ok, fail),
    { annotations: { readOnlyHint: true } },
  ) as unknown as ToolDefinition;
