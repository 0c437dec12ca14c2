import type { WorkspaceSummary } from '#shared/agent/projects.ts';

type Listed = Pick<WorkspaceSummary, 'name' | 'client' | 'codename' | 'archived' | 'updatedAt'>;

/** Those that were used last come first; a search also looks for clients and code names. */
export function listedProjects<Project extends Listed>(
  projects: readonly Project[],
  query: string,
  isArchive: boolean,
): readonly Project[] {
  const wanted = query.trim().toLocaleLowerCase();
  const fits = ({ name, client, codename }: Project) =>
    [name, client, codename].some(text => text?.toLocaleLowerCase().includes(wanted));
  return projects
    .filter(project => project.archived === isArchive && fits(project))
    .toSorted((one, other) => other.updatedAt - one.updatedAt);
}
