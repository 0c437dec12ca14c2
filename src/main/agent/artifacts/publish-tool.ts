// The tool with which an agent shows a page of its own.
import { z } from 'zod';
import { fail, ok, type ToolDefinition, tool } from '#main/agent/tools/contract/tool.ts';
import { isArtifactId } from './artifact-address.ts';
import { artifactMarker, publishToolName } from './artifact-card.ts';
import { publishArtifact, readMeta } from './artifact-store.ts';

/**
 * Counts UTF-16 units of the string, not bytes of the stored file.
 */
const largestPage = 4_000_000;

export const publishTool = (root: string): ToolDefinition =>
  tool(
    publishToolName,
    'Show the user a page of your own in the chat: a dashboard, a calculator, an interactive chart, a mock-up. One complete HTML document with its styles and scripts inside; pictures as data: addresses. It has no network and no storage. Give the id of an earlier page to publish its next version. Documents, workbooks and presentations are made with the office tools instead.',
    {
      title: z.string().min(1),
      html: z.string().min(1).max(largestPage),
      description: z.string().max(300).optional(),
      id: z.string().optional().describe('Of a page that you published before.'),
    },
    async ({ title, html, description, id }) => {
      // Failures become a result that the agent can read, such as for a title of spaces, which
      // passes min(1) but is refused by cleanTitle.
      try {
        // The id must belong to a stored page, since publishArtifact would start a new page under
        // an unknown one.
        if (id !== undefined && !(isArtifactId(id) && (await readMeta(root, id))))
          throw new Error(`There is no page “${id}”. Leave the id out for a new one.`);
        const meta = await publishArtifact(root, { id: id ?? newArtifactId(), title, html });
        // publishArtifact puts the new version last, so there is one.
        const version = meta.versions.at(-1)!.n;
        const marker = { id: meta.id, version, title: meta.title, ...(description && { description }) };
        // presentArtifactItem reads the marker back out of this text to build the card, so both
        // must keep the same form.
        return ok(
          `The user sees “${meta.title}” as a card in the chat, version ${version}.\n${artifactMarker(marker)}`,
        );
      } catch (error) {
        return fail(error);
      }
    },
  ) as unknown as ToolDefinition;

/**
 * A UUID without its four hyphens is 32 lower-case hex digits, which isArtifactId accepts.
 */
const newArtifactId = () => crypto.randomUUID().replaceAll('-', '');
