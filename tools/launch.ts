// Starts the application with the given files, in this very process. While its browser starts, what changed is built.
import { launch } from '#main/app/launch.ts';

await launch(async () => {
  const { build, distFolder } = await import('./build.ts');
  const made = await build();
  if (made.length) console.log(`Built ${made.join(', ')}.`);
  return distFolder;
});
