// Runs a program of the desktop with its arguments as they are; no shell reads them.
import { execFile } from 'node:child_process';

/**
 * Answers what the program printed; fails with what it said went wrong, or when it isn't installed. What nobody else may
 * see goes in as `input`: every program of the machine can read the arguments of others.
 */
export function runProgram(
  name: string,
  args: readonly string[],
  variables: Readonly<Record<string, string>> = {},
  input?: string,
): Promise<string> {
  const options = { maxBuffer: 16 * 1024 * 1024, env: { ...process.env, ...variables } };
  return new Promise((done, failed) => {
    const program = execFile(name, args, options, (error, output, complaint) => {
      if (!error) return done(output);
      const missing = (error as NodeJS.ErrnoException).code === 'ENOENT';
      failed(new Error(missing ? `${name} is not installed.` : complaint.trim() || error.message));
    });
    if (input === undefined) return;
    // One that ended at once has said why.
    program.stdin?.on('error', () => {});
    program.stdin?.end(input);
  });
}
