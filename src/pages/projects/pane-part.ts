// What the parts of the pane with a project's files are given.

import type { ReactElement } from 'react';
import type { WorkspaceSummary } from '#shared/agent/projects.ts';
import type { ArtifactPage } from '#shared/channels/agent/artifacts.ts';
import type { ProjectFiles } from './files-state.ts';

export interface Part {
  readonly files: ProjectFiles;
  readonly project: WorkspaceSummary;
  readonly window: FilesWindow;
  readonly run: (work: Promise<unknown>) => void;
}

export interface FilesWindow {
  readonly showError: (error: unknown) => void;
  readonly close: () => void;
  readonly showPage: (page: ArtifactPage) => void;
  /** The mark of a file's kind. */
  readonly icon: (name: string) => ReactElement;
}
