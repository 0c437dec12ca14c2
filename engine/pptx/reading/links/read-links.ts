// Reads where a click leads, or the pointer when it rests on something.
import { attr, attrIfAny, child, descendants, type XmlNode } from '#core/xml/node.ts';
import type { SlideLink } from '#drawing/model/links.ts';
import { relationshipIdOf } from '#pptx/reading/package/part-tree.ts';
import type { DeckContext } from '#pptx/reading/part-context.ts';
import type { TextLinks } from '#text/reading/text-surroundings.ts';

/** Where a link is named. */
type LinkContext = Pick<DeckContext, 'package' | 'slidePaths'> & { readonly path: string };

/** The links that run properties or a shape's `cNvPr` hold. */
export function readLinks(properties: XmlNode | undefined, context: LinkContext): TextLinks {
  const click = child(properties, 'hlinkClick');
  // Run properties use hlinkMouseOver and a shape's cNvPr uses hlinkHover, so one lookup serves
  // both callers.
  const hover = child(properties, 'hlinkMouseOver') ?? child(properties, 'hlinkHover');
  if (click === undefined && hover === undefined) return {};
  const hyperlink = click && readLink(click, context);
  const hoverHyperlink = hover && readLink(hover, context);
  // Taken from the click element alone, and independent of whether that click resolves to a link.
  const keepsColor = attr(descendants(click, 'hlinkClr')[0], 'val') === 'tx';
  return {
    ...(hyperlink && { hyperlink }),
    ...(hoverHyperlink && { hoverHyperlink }),
    ...(keepsColor && { hyperlinkColor: 'tx' }),
  };
}

type Jump = Extract<SlideLink, { kind: 'jump' }>['jump'];
/**
 * The check with satisfies catches a misspelled entry, but not a Jump absent from this list, which
 * would be read as no link. The wider string type lets includes take unchecked text.
 */
const jumps: readonly string[] = [
  'nextslide',
  'previousslide',
  'firstslide',
  'lastslide',
  'lastslideviewed',
  'endshow',
] satisfies Jump[];

/**
 * The target may be undefined here: shows, macros and jumps within the show need no relationship.
 * A tooltip alone makes no link.
 */
function readLink(element: XmlNode, context: LinkContext): SlideLink | undefined {
  const target = context.package.link(context.path, relationshipIdOf(element));
  const tooltip = attrIfAny(element, 'tooltip');
  const link = linkOf(attr(element, 'action'), target, context);
  return link && (tooltip ? { ...link, tooltip } : link);
}

function linkOf(
  action: string,
  target: { readonly target: string; readonly external: boolean } | undefined,
  context: LinkContext,
): SlideLink | undefined {
  // An action ending in hlinkshowjump?jump=nextslide gives that verb and the query jump=nextslide.
  // Text that does not match leaves both empty and falls to the default case.
  const [, verb = '', query = ''] = /^ppaction:\/\/([^?]*)\??(.*)$/i.exec(action) ?? [];
  const options = new URLSearchParams(query);
  switch (verb.toLowerCase()) {
    case 'hlinkshowjump': {
      const jump = options.get('jump') ?? '';
      return jumps.includes(jump) ? { kind: 'jump', jump: jump as Jump } : undefined;
    }
    case 'hlinksldjump': {
      // Index 0 is the first slide and a valid target, so only a negative index means no link.
      const slideIndex = target ? context.slidePaths.indexOf(target.target) : -1;
      return slideIndex < 0 ? undefined : { kind: 'slide', slideIndex };
    }
    case 'program':
      return target && { kind: 'program', path: target.target };
    case 'macro':
      return { kind: 'macro', name: options.get('name') ?? '' };
    case 'customshow':
      // A missing id becomes 0, the same default that readCustomShows gives a show without one.
      return { kind: 'customShow', showId: Number(options.get('id') ?? 0) };
    case 'ole':
    case 'media':
    case 'noaction':
      // These verbs yield no link even when the relationship has an external target, which the
      // default case would turn into a url.
      return undefined;
    default:
      return target?.external ? { kind: 'url', url: target.target } : undefined;
  }
}
