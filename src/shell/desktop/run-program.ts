// Runs a program of the desktop with its arguments as they are; no shell reads them.
import { execFile } from 'node:child_process';

/** Answers what the program printed; fails with what it said went wrong, or when it isn't installed. */
export function runProgram(
  name: string,
  args: readonly string[],
  variables: Readonly<Record<string, string>> = {},
): Promise<string> {
  const options = { maxBuffer: 16 * 1024 * 1024, env: { ...process.env, ...variables } };
  return new Promise((done, failed) => {
    execFile(name, args, options, (error, output, complaint) => {
      if (!error) return done(output);
      const missing = (error as NodeJS.ErrnoException).code === 'ENOENT';
      failed(new Error(missing ? `${name} is not installed.` : complaint.trim() || error.message));
    });
  });
}
