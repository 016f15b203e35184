/** What a main window's page reads once, before its own code runs. The core answers at once. */
export const PAGE_FACTS = {
  language: 'page-facts.language',
  firstPage: 'page-facts.first-page',
  thanksgivingRegion: 'page-facts.thanksgiving-region',
} as const;
