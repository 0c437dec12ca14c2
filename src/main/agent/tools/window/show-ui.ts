// The tool with which an agent asks by a form in the chat.
import { z } from 'zod';
import { fail, ok, type ToolDefinition, tool } from '#main/agent/tools/contract/tool.ts';
import type { AgentToolContext } from '#main/agent/tools/contract/turn.ts';
import type { Json } from '#shared/chat/items.ts';
import {
  componentsIn,
  describedComponents,
  isInput,
  parseUiSpec,
  type UiBlock,
} from '#shared/chat/ui-block.ts';

/**
 * Built once, when the module loads. The list of components comes from the module that also parses
 * the forms.
 */
const description = `Puts a small form into the chat: to let the user choose or fill in several things at once. Their answer comes as their next message. Components:\n${describedComponents()}\nExample: {"title":"Report","root":{"type":"Form","children":[{"type":"Choice","label":"Length","options":["One page","Five pages"]}]}}`;

/**
 * The schema only asks for an object as `root`; the components themselves are checked by
 * parseUiSpec. A form is handed to `showForm` only after it has parsed.
 */
export const showUiTool = ({ showForm }: Pick<AgentToolContext, 'showForm'>): ToolDefinition =>
  tool(
    'show_ui',
    description,
    {
      title: z.string().optional().describe('A short heading shown above the UI.'),
      root: z
        .record(z.string(), z.unknown())
        .describe('The root component (see the catalog in the description), e.g. a Form or Stack.'),
    },
    async input => {
      const parsed = parseUiSpec(input);
      // All problems go back at once as a failed result, one to a line, so that the agent can
      // correct them in a single new call.
      if ('problems' in parsed) {
        const head = 'The UI was not shown — fix these problems and call show_ui again:';
        return fail(new Error([head, ...parsed.problems.map(problem => `- ${problem}`)].join('\n')));
      }
      showForm?.(parsed.block as unknown as Json);
      return ok(shownMessage(parsed.block));
    },
    { annotations: { readOnlyHint: true } },
  ) as unknown as ToolDefinition;

/**
 * Decides whether the agent must wait. An input, a Form or a Button anywhere in the tree means
 * that an answer will come, so the turn has to end; a mere Text lets the reply go on.
 */
function shownMessage({ root }: UiBlock): string {
  const components = [...componentsIn(root)];
  const hasInputs = components.some(isInput);
  if (!hasInputs && !components.some(({ type }) => type === 'Form' || type === 'Button'))
    return 'The UI is shown to the user. Continue (or finish) your reply; refer to it rather than repeating its content.';
  // A Stack with only a Button is answered too, but has no values to announce.
  const form = hasInputs ? " (the values they entered, as 'Label: value')" : '';
  return `The UI is shown to the user. Their answer will arrive as their next message${form}. End your turn now: do not wait for it and do not ask the same questions in text.`;
}
