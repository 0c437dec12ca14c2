// The tools that bring something from the network: a file into the project, or a page as text.
import { z } from 'zod';
import type { CheckedWrite } from '#main/agent/guard/checked-write.ts';
import { fail, ok, type ToolDefinition, tool } from '#main/agent/tools/contract/tool.ts';
import type { AgentToolContext } from '#main/agent/tools/contract/turn.ts';
import { DECLINED_MESSAGE } from '#main/agent/tools/external/external-call.ts';
import { askToOpen } from './ask-to-open.ts';
import { followLink, internet } from './follow-link.ts';
import { nameFor } from './linked-names.ts';
import { writeNew } from './save-new.ts';
import { webTools } from './web-tools.ts';

export function linkTools(context: AgentToolContext, write: CheckedWrite): readonly ToolDefinition[] {
  const mayOpen = askToOpen(context, 'save_link');
  return [
    tool(
      'save_link',
      "Save the file behind a link that another tool returned (a resource link: a document, deck, spreadsheet, PDF or picture) in the project under generated/, so it can be opened, read, edited or attached. Pass the link's uri exactly as the tool returned it; name (optional) is the file name to save it as, with its extension.",
      {
        uri: z.string().min(1).describe("The link's uri, exactly as the tool returned it."),
        name: z.string().max(120).optional().describe('File name to save as, e.g. Q3 report.pdf.'),
      },
      async ({ uri, name }) => {
        try {
          if (!(await mayOpen(uri, { fromServers: true }))) throw new Error(DECLINED_MESSAGE);
          const { bytes, mimeType } = await followLink(
            uri,
            context.signal,
            internet(),
            context.external?.origins,
          );
          const path = await writeNew(context, write, nameFor({ name, uri, mimeType }, 'link'), bytes, true);
          return ok(
            `Saved in the project as ${path} (${bytes.length} bytes): it opens right here in the app. Link that path for the user; to put it elsewhere or rename it, move it with run_script.`,
          );
        } catch (error) {
          return fail(error);
        }
      },
    ),
    ...webTools(context),
  ] as unknown as readonly ToolDefinition[];
}
