// Opens what a design can be taken from: theme files, templates and presentations.
import { sameBytes } from '#core/bytes/same-bytes.ts';
import { linkedPart, linksOf } from '#pptx/building/package-links.ts';
import { packageContentTypes } from '#pptx/stored/links/content-types.ts';
import { relsPathFor } from '#pptx/stored/links/part-paths.ts';
import { rootElement } from '#pptx/stored/markup/element.ts';
import { isElement } from '#pptx/stored/markup/vocabularies.ts';
import { inspectPackageEntries } from '#pptx/stored/package/inspect.ts';
import { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import { canonicalPartPath, getPartXml, type PartMap } from '#pptx/stored/package/part-map.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

/** The largest theme file, in bytes; what it holds may be four times as large. */
const maxThemeBytes = 32 * 1024 * 1024;
const maxThemeParts = 4000;
const themeType = 'application/vnd.openxmlformats-officedocument.theme+xml';

export interface ThemeArchive {
  readonly parts: PartMap;
  readonly themePath: string;
  /** The master whose design it is, and the presentation that has it; theme files may hold none. */
  readonly masterPath?: string;
  readonly presentationPath?: string;
}

/** Fails, in words for the user, for files that are too large or hold no theme. */
export function openThemeArchive(file: Uint8Array): ThemeArchive {
  if (file.length > maxThemeBytes) throw new UserFacingError(tr('Choose a theme file smaller than 32 MB.'));
  const { partCount } = inspectPackageEntries(file, { maxUncompressedBytes: 4 * maxThemeBytes });
  if (partCount > maxThemeParts) throw new UserFacingError(tr('This theme package contains too many parts.'));
  const parts = new LazyPartMap(file);
  if (!parts.has('/[Content_Types].xml'))
    throw new UserFacingError(tr('This file is not a PowerPoint theme package.'));
  const design = findDesign(parts);
  if (design === undefined) throw new UserFacingError(tr('No PowerPoint theme was found in this file.'));
  return { parts, ...design };
}

type Design = Omit<ThemeArchive, 'parts'>;

/** Nothing also where the package's own lists can't be read, as in files of programs that were never released. */
function findDesign(parts: PartMap): Design | undefined {
  try {
    return packageDesign(parts) ?? firstTheme(parts);
  } catch {
    return undefined;
  }
}

/** The theme and the first master of any package that holds a design; a theme file names its presentation itself. */
function packageDesign(parts: PartMap): Design | undefined {
  const main = linkedPart(parts, '/', 'officeDocument');
  if (main === undefined) return undefined;
  const isPresentation = rootName(parts, main) === 'presentation';
  const presentation = isPresentation ? main : linkedPart(parts, main, 'officeDocument');
  const masterPath = presentation && firstMaster(parts, presentation);
  const themePath =
    (masterPath && linkedPart(parts, masterPath, 'theme')) ??
    (isPresentation ? undefined : linkedPart(parts, main, 'theme'));
  if (themePath === undefined || !isTheme(parts, themePath)) return undefined;
  return masterPath && presentation
    ? { themePath, masterPath, presentationPath: presentation }
    : { themePath };
}

/** The master that the presentation lists first. */
function firstMaster(parts: PartMap, presentation: string): string | undefined {
  const root = rootElement(getPartXml(parts, presentation) ?? '<none/>');
  const list = root.children.find(each => each.localName === 'sldMasterIdLst');
  const masters = new Map(linksOf(parts, presentation).map(link => [link.id, link.target]));
  for (const entry of list?.children ?? []) {
    const path = masters.get(/\s[\w.-]+:id\s*=\s*["']([^"']*)["']/.exec(entry.xml)?.[1] ?? '');
    if (path !== undefined && parts.has(path)) return path;
  }
  return undefined;
}

function firstTheme(parts: PartMap): Design | undefined {
  const { overrides } = packageContentTypes(parts);
  const named = overrides.find(each => each.contentType === themeType)?.partName;
  const themePath = named && canonicalPartPath(named);
  return themePath && isTheme(parts, themePath) ? { themePath } : undefined;
}

function rootName(parts: PartMap, path: string): string | undefined {
  return readRoot(parts, path)?.localName;
}

function isTheme(parts: PartMap, path: string): boolean {
  const root = readRoot(parts, path);
  return root !== undefined && isElement(root, 'a', 'theme');
}

function readRoot(parts: PartMap, path: string) {
  try {
    return rootElement(getPartXml(parts, path) ?? '');
  } catch {
    return undefined;
  }
}

interface PlacedTheme {
  readonly parts: PartMap;
  readonly path: string;
}

/** Whether a deck's theme is the very one of an archive, with all that it leads to. */
export function isSameTheme(own: PlacedTheme, archived: PlacedTheme, seen = new Set<string>()): boolean {
  if (seen.has(archived.path)) return true;
  seen.add(archived.path);
  const bytes = archived.parts.get(archived.path);
  if (bytes === undefined || !sameBytes(own.parts.get(own.path), bytes)) return false;
  if (own.parts.has(relsPathFor(own.path)) !== archived.parts.has(relsPathFor(archived.path))) return false;
  const links = new Map(linksOf(own.parts, own.path).map(link => [link.id, link]));
  return linksOf(archived.parts, archived.path).every(link => {
    const mine = links.get(link.id);
    if (mine?.type !== link.type || mine.external !== link.external) return false;
    return link.external
      ? mine.target === link.target
      : isSameTheme({ ...own, path: mine.target }, { ...archived, path: link.target }, seen);
  });
}
