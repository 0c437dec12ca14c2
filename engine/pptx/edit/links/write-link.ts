// Writes where a click on a shape or on text leads.
import { create } from '#core/lossless/edit.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { linkAddress } from '#core/package/relationships.ts';
import type { SlideLink } from '#drawing/model/links.ts';
import { addRelationship } from '#pptx/stored/links/edit-relationships.ts';
import { resolveRelationshipTarget } from '#pptx/stored/links/part-paths.ts';
import { RELATIONSHIP_TYPE } from '#pptx/stored/links/relationship-types.ts';
import { partRelationships } from '#pptx/stored/links/relationships.ts';
import type { PartMap } from '#pptx/stored/package/part-map.ts';

/**
 * The element of a link for a part, whose relationships get what it needs. `slides` are the deck's slides in order.
 * Fails for a slide that the deck doesn't have.
 */
export function linkElement(
  parts: PartMap,
  owner: string,
  slides: () => readonly string[],
  name: string,
  link: SlideLink,
): LosslessNode {
  // Adds a relationship only when called, so kinds of links that need none leave the part's
  // relationships alone.
  const external = (target: string) => externalLink(parts, owner, target);
  // An action or tooltip that is missing or empty gets no attribute at all.
  const element = (id: string, action?: string) =>
    create(name, {
      'r:id': id,
      ...(action && { action: `ppaction://${action}` }),
      ...(link.tooltip && { tooltip: link.tooltip }),
    });
  switch (link.kind) {
    case 'url':
      return element(external(link.url));
    case 'slide': {
      // The index counts from 0. The list is asked for only here, so other kinds of links don't
      // need it. The check comes before `slideLink`, so a wrong index leaves no relationship
      // behind.
      const slide = slides()[link.slideIndex];
      if (slide === undefined) throw new Error(`Slide ${link.slideIndex} does not exist`);
      return element(slideLink(parts, owner, slide), 'hlinksldjump');
    }
    case 'jump':
      // The action says all there is to say, so no relationship is made.
      return element('', `hlinkshowjump?jump=${link.jump}`);
    case 'program':
      return element(external(link.path), 'program');
    case 'macro':
      // Encoded because the name stands in a query: `My Macro` becomes `macro?name=My%20Macro`.
      return element('', `macro?name=${encodeURIComponent(link.name)}`);
    case 'customShow':
      return element('', `customshow?id=${link.showId}&return=true`);
  }
}

function externalLink(parts: PartMap, owner: string, typed: string): string {
  // Done before the search, so that the address is compared in the form in which it would be
  // stored.
  const target = linkAddress(typed);
  // A hyperlink that the part already has is used again, so many links to one address share one
  // relationship. External ones alone count.
  const known = partRelationships(parts, owner).find(
    each => each.type === RELATIONSHIP_TYPE.hyperlink && each.external && each.target === target,
  );
  return known?.id ?? addRelationship(parts, owner, RELATIONSHIP_TYPE.hyperlink, target, { external: true });
}

function slideLink(parts: PartMap, owner: string, slide: string): string {
  // Stored targets may be relative to their owner, so they are resolved before comparing:
  // `slide2.xml` in `/ppt/slides/slide1.xml` means `/ppt/slides/slide2.xml`. Comparing the raw
  // text would miss it and add a second relationship.
  const known = partRelationships(parts, owner).find(
    each =>
      each.type === RELATIONSHIP_TYPE.slide &&
      !each.external &&
      resolveRelationshipTarget(owner, each.target) === slide,
  );
  return known?.id ?? addRelationship(parts, owner, RELATIONSHIP_TYPE.slide, slide);
}
