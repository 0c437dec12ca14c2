// Searches what the person brought to the project, whatever kind of file it is in.
import { z } from 'zod';
import { fail, ok, type ToolDefinition, tool } from '#main/agent/tools/contract/tool.ts';
import type { AgentToolContext } from '#main/agent/tools/contract/turn.ts';
import type { SourceHits } from '#main/projects/sources/source-index.ts';

/**
 * How many unreadable files are named one by one; the rest are only counted, to keep the answer
 * short.
 */
const namedFiles = 10;

export const searchSourcesTool = (context: AgentToolContext): ToolDefinition =>
  tool(
    'search_sources',
    'Searches the text of the project’s source files: documents, workbooks, presentations, PDF and text files. Finds passages that hold every word.',
    {
      query: z.string().min(1),
      path: z.string().optional().describe('A file or folder to stay within'),
      limit: z.int().min(1).max(100).optional().describe('How many passages to show'),
    },
    async ({ query, path, limit }) => {
      try {
        // Thrown inside the try, so that a context without a search gives a failed result like any
        // other error.
        if (!context.searchSources) throw new Error('Source search is only available in a project.');
        // Fields that were not given stay out of the options altogether, which leaves their
        // defaults to the search.
        const options = { ...(path && { within: path }), ...(limit && { limit }) };
        return ok(told(query, await context.searchSources(query, options)));
      } catch (error) {
        return fail(error);
      }
    },
    { annotations: { readOnlyHint: true } },
  ) as unknown as ToolDefinition;

/**
 * Puts the answer together: the count first, then the passages, then what the search could not
 * cover, so the model doesn't take a partial result for a complete one.
 */
function told(query: string, { total, files, hits, unreadable, pending }: SourceHits): string {
  const where = `for ${JSON.stringify(query)} in ${files} source file${files === 1 ? '' : 's'}`;
  const named = unreadable.slice(0, namedFiles).map(({ file, error }) => `${file} (${error})`);
  // With 13 unreadable files, 10 are named and the line ends with “and 3 more”.
  const others = unreadable.length - named.length;
  // Conditions that don't hold leave false in the list, and the filter drops them before the lines
  // are joined. As total counts all matches, 40 matches with 25 passages shown give “15 more not
  // shown”.
  return [
    total > 0
      ? `${total} match${total === 1 ? '' : 'es'} ${where}:`
      : `No matches ${where}. Try fewer or other terms (a synonym, the number alone).`,
    files === 0 &&
      'The project has no source files. Its other documents can be searched by run_script, with word.text, excel.text and slides.text.',
    ...hits.map(({ file, location, snippet }) => `- ${file} (${location}): ${snippet}`),
    total > hits.length &&
      `(${total - hits.length} more not shown: narrow the query, pass path, or raise limit.)`,
    named.length > 0 && `Not searchable: ${named.join('; ')}${others > 0 ? `; and ${others} more` : ''}.`,
    pending > 0 && `${pending} source files are still being indexed: search again for complete results.`,
  ]
    .filter(Boolean)
    .join('\n');
}
