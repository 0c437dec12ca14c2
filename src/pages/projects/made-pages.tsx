// The pages that the agent made for a project, below its files.

import { Button } from '@fluentui/react-components';
import { Icon } from '#pages/shared/icons/icon.tsx';
import type { ArtifactPage } from '#shared/channels/agent/artifacts.ts';
import { tr } from '#types/tr.ts';
import type { Part } from './pane-part.ts';

/**
 * Changes nothing itself: the title hands the page to the window, and the bin calls removePage,
 * which reads the list again once the page is removed. The row therefore goes when the store has
 * new pages, and stays if the request fails. FilesPane leaves this section out during a search or
 * without pages, so an empty list needs no text here.
 */
export function MadePages({ pages, files, window, run }: Part & { readonly pages: readonly ArtifactPage[] }) {
  return (
    <section className="made-pages" aria-label={tr('Pages by the Agent')}>
      <h3>{tr('Pages by the Agent')}</h3>
      <ul>
        {pages.map(page => (
          <li key={page.artifactId}>
            <Button
              size="small"
              appearance="subtle"
              icon={<Icon name="Globe" />}
              onClick={() => window.showPage(page)}
            >
              {page.title}
            </Button>
            <Button
              size="small"
              appearance="subtle"
              icon={<Icon name="Delete" />}
              aria-label={tr('Move “{name}” to the Trash', { name: page.title })}
              title={tr('Move to Trash')}
              onClick={() => run(files.removePage(page))}
            />
          </li>
        ))}
      </ul>
    </section>
  );
}
