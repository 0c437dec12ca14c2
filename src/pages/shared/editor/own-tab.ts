/** In documents Tab writes or goes to the next cell; the focus library of the controls keeps away from it. */
export const ownTab = { 'data-tabster': JSON.stringify({ focusable: { ignoreKeydown: { Tab: true } } }) };
