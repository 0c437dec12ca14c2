// The files of the chat's project, at the window's left edge.

import { lazy, Suspense, useMemo } from 'react';
import type { FilesWindow } from '#pages/projects/pane-part.ts';
import { useStore } from '#pages/shared/store.ts';
import { KindIcon } from '#pages/workbench/frame/kind-icon.tsx';
import { useWorkbench } from '#pages/workbench/frame/use-workbench.ts';
import { filesSide } from '#pages/workbench/state/chat-side.ts';
import { showArtifact } from '#pages/workbench/state/page-tabs.ts';
import type { Workbench } from '#pages/workbench/state/workbench.ts';
import { fileKindOf } from '#shared/documents/file-kind.ts';
import { tr } from '#types/tr.ts';

/**
 * Shows the files pane while the store holds a project, and loads the pane's code at its first
 * use. The store is the only switch: setting a project opens the pane, and undefined closes it.
 * filesWindow gives the pane the few things it needs from the workbench.
 */
const FilesPane = lazy(async () => ({
  default: (await import('#pages/projects/files-pane.tsx')).FilesPane,
}));

export function FilesSide() {
  const workbench = useWorkbench();
  const project = useStore(filesSide);
  // Stays above the early return, because hooks must run in the same order whether or not a
  // project is shown.
  const window = useMemo(() => filesWindow(workbench), [workbench]);
  if (!project) return null;
  return (
    <aside className="pane files-side" data-region aria-label={tr('Files')}>
      <Suspense>
        <FilesPane project={project} window={window} />
      </Suspense>
    </aside>
  );
}

const filesWindow = (workbench: Workbench): FilesWindow => ({
  showError: error => void workbench.questions.showError(error),
  close: () => filesSide.set(undefined),
  showPage: page => showArtifact(workbench, page),
  // The icon follows from the file's name alone; the file isn't read for it.
  icon: name => <KindIcon kind={fileKindOf(name, { original: true })} />,
});
