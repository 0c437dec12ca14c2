// The relationship types by which the parts of a presentation find each other.

const office = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
/**
 * Stops before the year, unlike `office`, because the types built on it differ there: `media` and
 * `diagramDrawing` continue with `/2007/relationships/`, `chartEx` with `/2014/relationships/`.
 * Lookups such as `relationshipTargetByType` compare the whole address with `===`, so one wrong
 * character in a base or an entry raises no error: the relationship just counts as missing, and
 * `inheritedShapeSourcePart`, for example, then throws for a slide that does have a layout.
 */
const microsoft = 'http://schemas.microsoft.com/office';

/** Type addresses by name. */
export const RELATIONSHIP_TYPE = {
  officeDocument: `${office}/officeDocument`,
  slide: `${office}/slide`,
  slideLayout: `${office}/slideLayout`,
  slideMaster: `${office}/slideMaster`,
  notesSlide: `${office}/notesSlide`,
  notesMaster: `${office}/notesMaster`,
  handoutMaster: `${office}/handoutMaster`,
  theme: `${office}/theme`,
  themeOverride: `${office}/themeOverride`,
  presProps: `${office}/presProps`,
  viewProps: `${office}/viewProps`,
  tableStyles: `${office}/tableStyles`,
  comments: `${office}/comments`,
  commentAuthors: `${office}/commentAuthors`,
  tags: `${office}/tags`,
  image: `${office}/image`,
  video: `${office}/video`,
  audio: `${office}/audio`,
  media: `${microsoft}/2007/relationships/media`,
  hyperlink: `${office}/hyperlink`,
  chart: `${office}/chart`,
  chartEx: `${microsoft}/2014/relationships/chartEx`,
  chartUserShapes: `${office}/chartUserShapes`,
  package: `${office}/package`,
  oleObject: `${office}/oleObject`,
  diagramData: `${office}/diagramData`,
  diagramLayout: `${office}/diagramLayout`,
  diagramQuickStyle: `${office}/diagramQuickStyle`,
  diagramColors: `${office}/diagramColors`,
  diagramDrawing: `${microsoft}/2007/relationships/diagramDrawing`,
} as const;
