// Lets a person choose files or a folder: shows the disk, goes where the person goes, and settles what was typed.
import { existsSync } from 'node:fs';
import { mkdir, stat } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import type { ChooserAnswer, ChooserState, MessageBox, SaveBox } from '#shared/dialogs.ts';
import { folderOf } from '#shell/desktop/folders.ts';
import { inTime } from '#shell/desktop/in-time.ts';
import { tr } from '#types/tr.ts';
import {
  endedLike,
  existingFile,
  foldersAbove,
  listFolder,
  lookAt,
  namedFile,
  within,
} from './folder-listing.ts';

export type Choice = Pick<
  ChooserState,
  'mode' | 'title' | 'button' | 'several' | 'filters' | 'newestFirst'
> & { readonly endings?: SaveBox['endings'] };

/** The page that draws the choice. */
export interface ChooserPage {
  /**
   * Called anew for each round, with the state as the last answer left it.
   */
  choose(state: ChooserState): Promise<ChooserAnswer>;
  /**
   * Settles with the place of the pressed button in the box's list.
   */
  message(box: MessageBox): Promise<number>;
}

/** Where the person is, and what stands in the fields. */
type Place = Pick<ChooserState, 'folder' | 'name' | 'filter'>;
type Chosen = Extract<ChooserAnswer, { chosen: unknown }>;
/**
 * A folder means that the choice goes on there; paths end it.
 */
type Outcome = { readonly folder: string } | { readonly paths: readonly string[] };

/** Starts in the folder, or the nearest one that is there; answers nothing when dismissed. */
export async function chooseFiles(
  page: ChooserPage,
  choice: Choice,
  { folder, name }: Pick<Place, 'folder' | 'name'>,
): Promise<readonly string[] | undefined> {
  // Case counts here, and a name that fits no filter gives -1, which becomes the first filter
  // below. With docx and dotx, "Report.dotx" starts at 1 and "Report.DOTX" at 0.
  const fitting = choice.filters.findIndex(({ extensions }) => extensions.some(e => name.endsWith(`.${e}`)));
  let place: Place = { folder: await nearestFolder(folder), name, filter: Math.max(0, fitting) };
  let problem: string | undefined;
  // Once true it stays so for all later rounds: the new kind is in place by then and no longer
  // differs from the answer's.
  let isKindChosen = false;
  for (;;) {
    // This stands outside the try, so a page that fails ends the choice instead of being asked
    // again.
    const answer = await page.choose(await stateOf(choice, place, problem));
    if ('dismissed' in answer) return undefined;
    const kind = answer.filter ?? place.filter;
    isKindChosen ||= choice.mode === 'save' && kind !== place.filter;
    // Whoever chose a kind gets it, whatever ending is typed or left over.
    const named = (name: string) =>
      isKindChosen ? endedLike(name, choice.filters, choice.filters[kind]) : name;
    const typed = 'chosen' in answer ? answer.chosen[0] : answer.name;
    // Set before the answer is followed, so that after an error or a refused overwrite the page
    // shows again what was typed. Of several chosen names only the first goes back into the field.
    place = { ...place, name: named(typed ?? place.name), filter: kind };
    problem = undefined;
    try {
      // Every chosen name gets the ending of the kind, not just the one in the field.
      const meant = 'chosen' in answer ? { ...answer, chosen: answer.chosen.map(named) } : answer;
      const outcome = await follow(page, choice, place, meant);
      if ('paths' in outcome) return outcome.paths;
      place = { ...place, folder: outcome.folder };
    } catch (error) {
      // The folder stays as it was, and the next round shows the reason.
      problem = reasonOf(error);
    }
  }
}

async function follow(
  page: ChooserPage,
  choice: Choice,
  { folder }: Place,
  answer: Exclude<ChooserAnswer, { dismissed: true }>,
): Promise<Outcome> {
  if ('chosen' in answer) return settle(page, choice, folder, answer);
  if ('go' in answer) {
    // The entries are thrown away; the listing is only tried, so that a folder that can't be read
    // throws here and the person stays where they are.
    await listFolder(answer.go, undefined, true);
    return { folder: answer.go };
  }
  const made = join(folder, answer.newFolder);
  // Not recursive, so a name that is taken fails with EEXIST, which the person gets to read,
  // instead of passing for a new folder.
  await mkdir(made);
  return { folder: made };
}

/** A chosen folder is gone into; files come back, after the question whether to overwrite one. */
async function settle(
  page: ChooserPage,
  { mode, filters, endings }: Choice,
  folder: string,
  { chosen, filter }: Chosen,
): Promise<Outcome> {
  // A name to save under may be new, while one to open is looked for among the files that are
  // there.
  const fileOf = (name: string) =>
    mode === 'save'
      ? namedFile(folder, name, filters[filter], endings)
      : existingFile(folder, name, filters[filter]);
  const paths = await Promise.all(chosen.map(fileOf));
  const [first] = paths;
  const found = await lookAt(first);
  // Where a folder is what is wanted, it falls through and is returned as the answer.
  if (found?.isDirectory() && mode !== 'folder') return { folder: first };
  // A refusal gives the present folder back, so the chooser opens again and another name can be
  // typed.
  if (mode === 'save' && found) return (await mayOverwrite(page, first)) ? { paths } : { folder };
  // A new file needs only the folder that it goes into; anything else must itself be there.
  const needed = mode === 'save' ? await lookAt(dirname(first)) : found;
  // The code makes reasonOf tell this like a missing file reported by the system.
  if (!needed) throw Object.assign(new Error(first), { code: 'ENOENT' });
  return { paths };
}

/**
 * Only the second button, at 1, lets the file be replaced. The default and the dismissal both
 * stand at 0, so the order of the buttons and these numbers must change together.
 */
async function mayOverwrite(page: ChooserPage, path: string): Promise<boolean> {
  const answer = await page.message({
    kind: 'warning',
    message: tr('“{name}” already exists. Do you want to replace it?', { name: basename(path) }),
    detail: tr('Replacing it overwrites its current contents.'),
    buttons: [tr('Cancel'), tr('Replace')],
    default: 0,
    cancel: 0,
  });
  return answer === 1;
}

/**
 * Climbs one folder at a time: from /home/ann/gone/new to /home/ann/gone, then /home/ann if that
 * is there. The root is its own parent; it ends the climb and is returned unchecked.
 */
async function nearestFolder(path: string): Promise<string> {
  if (dirname(path) === path) return path;
  const isFolder = () =>
    stat(path).then(
      found => found.isDirectory(),
      () => false,
    );
  return (await inTime(within(path), isFolder, false)) ? path : nearestFolder(dirname(path));
}

/** A folder that can't be read shows empty, with the reason. */
async function stateOf(choice: Choice, place: Place, problem: string | undefined): Promise<ChooserState> {
  let unlisted: string | undefined;
  const isFolderChoice = choice.mode === 'folder';
  // A failed listing must not reject: chooseFiles calls this outside its try, and the person needs
  // the page to go elsewhere. The reason for a failed answer goes before this one.
  const entries = await listFolder(place.folder, choice.filters[place.filter], isFolderChoice).catch(
    error => {
      unlisted = reasonOf(error);
      return [];
    },
  );
  // Folders that don't exist are left out, and those that share one path appear once.
  const places = (['home', 'documents', 'downloads', 'pictures'] as const).map(folderOf).filter(existsSync);
  return {
    ...choice,
    ...place,
    above: foldersAbove(place.folder),
    places: [...new Set(places)].map(path => ({ name: basename(path) || path, path })),
    entries,
    problem: problem ?? unlisted,
  };
}

/**
 * Known codes get a sentence for the person; an error with another code or none shows its own
 * message.
 */
function reasonOf(error: unknown): string {
  const { code, message } = error as NodeJS.ErrnoException;
  if (code === 'ENOENT') return tr('There is no such file or folder.');
  if (code === 'ETIMEDOUT') return tr('This folder doesn’t answer. Check that its drive is connected.');
  if (code === 'EEXIST') return tr('There is already a file or folder of that name.');
  if (code === 'EACCES' || code === 'EPERM') return tr('You may not open or change this folder.');
  return message;
}

export const forDocuments = 'documents';
const documentEndings: ReadonlySet<string> = new Set(['docx', 'xlsx', 'pptx']);

/** Documents are opened and saved in one folder; whatever else is chosen has its own, and so have templates. */
export function purposeOf({ mode, filters }: Pick<Choice, 'mode' | 'filters'>): string {
  const endings = filters.flatMap(({ extensions }) => extensions);
  // The length is asked because every() is true for an empty list, and a choice without filters
  // would pass for templates.
  const isTemplate = endings.length > 0 && endings.every(each => /^(?:dot|xlt|pot)[xm]?$/.test(each));
  // Saving docx and dotx together is for documents, as is saving a pdf. Saving dotx alone isn't,
  // nor is opening a png.
  const isDocument = endings.some(each => documentEndings.has(each)) || (mode === 'save' && !isTemplate);
  // The key holds the mode and the filters' names, so opening and saving the same other kind are
  // kept apart, and a renamed filter makes a new key.
  return isDocument ? forDocuments : `${mode} ${filters.map(({ name }) => name).join()}`;
}
