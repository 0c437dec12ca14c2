// The first file of an installed application. It lies, bundled, beside what it starts.
import { launch } from './launch.ts';

await launch(() => import.meta.dirname);
