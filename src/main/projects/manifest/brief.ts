// The page on which person and agent keep what matters in a project: `.kestro/project.md`.
import { readFile, writeFile } from 'node:fs/promises';
import { confinedPath } from '#main/guards/path-security.ts';
import type { ProjectManifest } from '#shared/agent/projects.ts';
import { makeDescriptionFolder } from './manifest.ts';

const briefTemplate = ({ name, client, codename }: ProjectManifest): string =>
  [
    `# ${name}`,
    '',
    `- Client: ${client ?? ''}`,
    `- Codename: ${codename ?? ''}`,
    '- Deal / case type:',
    '',
    '## Key numbers',
    '',
    '<!-- Number — value — source file (page / sheet / slide) -->',
    '',
    '## Terminology',
    '',
    '## Reviewer preferences',
    '',
  ].join('\n');

/** A brief that is there stays as it is. */
export async function ensureBrief(root: string, manifest: ProjectManifest): Promise<void> {
  const path = confinedPath(root, '.kestro/project.md');
  await makeDescriptionFolder(root);
  await writeFile(path, briefTemplate(manifest), { flag: 'wx' }).catch(error => {
    if (error.code !== 'EEXIST') throw error;
  });
}

/** What somebody wrote: empty while there is no more than the headings that every project gets. */
export async function readBrief(root: string, manifest: ProjectManifest): Promise<string> {
  const text = await briefText(root).catch(() => '');
  const given = new Set(linesOf(briefTemplate(manifest)));
  const [first = '', ...lines] = linesOf(text);
  return first.startsWith('# ') && lines.every(line => given.has(line)) ? '' : text;
}

const briefText = async (root: string) => readFile(confinedPath(root, '.kestro/project.md'), 'utf8');

const linesOf = (text: string) => text.split('\n').map(line => line.trimEnd());
