// The files that a start of the application names: as paths, or as addresses, in which desktops hand them over.
import { resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Launch } from '#shell/shell.ts';

export interface LaunchFiles {
  readonly paths: readonly string[];
  /** Addresses that lead to no file of this system. */
  readonly unreadable: readonly string[];
}

export function launchFiles({ arguments: args, folder }: Launch): LaunchFiles {
  const paths: string[] = [];
  const unreadable: string[] = [];
  for (const arg of args.filter(each => !each.startsWith('-'))) {
    if (!/^file:\/\//i.test(arg)) paths.push(resolve(folder, arg));
    else
      try {
        paths.push(fileURLToPath(arg));
      } catch {
        unreadable.push(arg);
      }
  }
  return { paths, unreadable };
}
