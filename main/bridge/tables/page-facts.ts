/** What pages read once, before their own code runs. The core answers at once. */
export const PAGE_FACTS = {
  language: 'page-facts.language',
  /** For pages that aren't a main window's: those have it from their process. */
  hourCycle: 'page-facts.hour-cycle',
  firstPage: 'page-facts.first-page',
  thanksgivingRegion: 'page-facts.thanksgiving-region',
} as const;
