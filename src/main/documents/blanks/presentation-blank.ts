// A new presentation: a title slide to type into, on a widescreen master with all its layouts.
import { usualTheme } from '#drawing/theme/usual-theme.ts';
import type { DocumentLocale } from './locale.ts';
import { type NewPart, newPackage } from './package-parts.ts';
import { layouts, masterAndLayouts, plainLevels, slideNamespaces, slideShapes } from './slide-layouts.ts';

/** How far apart the grid's lines stand, and whether shapes keep to them. */
export interface GridDefaults {
  /**
   * There are 360,000 EMU in a centimetre, so 180,000 make 5 mm.
   */
  readonly spacingEmu: number;
  readonly snapToGrid: boolean;
}

/** 5 mm, as the window has it until somebody chooses another. */
const usualSpacing = 180_000;

/**
 * The name is taken as it stands in the theme's XML, entities included, so it can go back into XML
 * without escaping. A theme without a name gives an empty string.
 */
const [, themeName = ''] = /<a:theme\b[^>]*\sname="([^"]*)"/.exec(usualTheme) ?? [];

/** What saves keep up to date: counts, and the titles of themes and slides. */
const statistics = (() => {
  const counts = { Words: 0, Paragraphs: 0, Slides: 1, Notes: 0, HiddenSlides: 0, MMClips: 0 };
  // Each heading takes two variants, its name and the count 1. Two headings therefore make the
  // vector of size 4 below, and their counts add up to the two titles; a further heading or title
  // must change these sizes too.
  const pair = (heading: string) =>
    `<vt:variant><vt:lpstr>${heading}</vt:lpstr></vt:variant><vt:variant><vt:i4>1</vt:i4></vt:variant>`;
  const titles = [themeName, 'Slide 1'].map(title => `<vt:lpstr>${title}</vt:lpstr>`).join('');
  return [
    ...Object.entries(counts).map(([name, count]) => `<${name}>${count}</${name}>`),
    `<HeadingPairs><vt:vector size="4" baseType="variant">${pair('Theme')}${pair('Slide Titles')}</vt:vector></HeadingPairs>`,
    `<TitlesOfParts><vt:vector size="2" baseType="lpstr">${titles}</vt:vector></TitlesOfParts>`,
  ].join('');
})();

export function blankPresentation({ language }: DocumentLocale, grid?: GridDefaults): Uint8Array {
  // Both axes are at 100/100, that is, full size. `fitting` holds further attributes and needs its
  // own leading space.
  const scale = (element: string, fitting = '') =>
    `<p:${element}${fitting}><p:scale><a:sx n="100" d="100"/><a:sy n="100" d="100"/></p:scale><p:origin x="0" y="0"/></p:${element}>`;
  // Only a missing grid or spacing falls back to the usual one; a spacing of 0 would be written as
  // it is.
  const gridSpacing = grid?.spacingEmu ?? usualSpacing;
  // The ids in the XML of `presentation.xml` must match its `links`: rId1 is the master and rId2
  // the slide. The slide's shapes come from `layouts[0]`, and its link names `slideLayout1.xml`,
  // which masterAndLayouts makes from the same entry; change one and the other must follow.
  const parts: Readonly<Record<string, NewPart>> = {
    'ppt/presentation.xml': {
      type: 'presentationml.presentation.main',
      xml: `<p:presentation ${slideNamespaces} saveSubsetFonts="1"><p:sldMasterIdLst><p:sldMasterId id="2147483648" r:id="rId1"/></p:sldMasterIdLst><p:sldIdLst><p:sldId id="256" r:id="rId2"/></p:sldIdLst><p:sldSz cx="12192000" cy="6858000"/><p:notesSz cx="6858000" cy="9144000"/><p:defaultTextStyle><a:defPPr><a:defRPr lang="${language}"/></a:defPPr>${plainLevels()}</p:defaultTextStyle></p:presentation>`,
      links: {
        rId1: ['slideMaster', 'slideMasters/slideMaster1.xml'],
        rId2: ['slide', 'slides/slide1.xml'],
        rId3: ['presProps', 'presProps.xml'],
        rId4: ['viewProps', 'viewProps.xml'],
        rId5: ['theme', 'theme/theme1.xml'],
        rId6: ['tableStyles', 'tableStyles.xml'],
      },
    },
    'ppt/slides/slide1.xml': {
      type: 'presentationml.slide',
      xml: `<p:sld ${slideNamespaces}><p:cSld>${slideShapes(layouts[0]!, language)}</p:cSld><p:clrMapOvr><a:masterClrMapping/></p:clrMapOvr></p:sld>`,
      links: { rId1: ['slideLayout', '../slideLayouts/slideLayout1.xml'] },
    },
    ...masterAndLayouts(language),
    'ppt/presProps.xml': {
      type: 'presentationml.presProps',
      xml: `<p:presentationPr ${slideNamespaces}/>`,
    },
    'ppt/viewProps.xml': {
      type: 'presentationml.viewProps',
      xml: `<p:viewPr ${slideNamespaces}><p:normalViewPr><p:restoredLeft sz="15620"/><p:restoredTop sz="94660"/></p:normalViewPr><p:slideViewPr><p:cSldViewPr snapToGrid="${grid?.snapToGrid ? 1 : 0}">${scale('cViewPr', ' varScale="1"')}<p:guideLst/></p:cSldViewPr></p:slideViewPr><p:notesTextViewPr>${scale('cViewPr')}</p:notesTextViewPr><p:gridSpacing cx="${gridSpacing}" cy="${gridSpacing}"/></p:viewPr>`,
    },
    'ppt/tableStyles.xml': {
      type: 'presentationml.tableStyles',
      xml: '<a:tblStyleLst xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main" def="{5C22544A-7EE6-4342-B048-85BDC9FD1C3A}"/>',
    },
  };
  // The first argument must be a key of `parts`, since the package's root relationship points to
  // it.
  return newPackage('ppt/presentation.xml', parts, statistics);
}
