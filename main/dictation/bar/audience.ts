/** The pages beside the main windows that are told what dictation does. */
export interface AudiencePage {
  isDestroyed: () => boolean;
  send: (event: string, ...payload: unknown[]) => void;
}

export interface DictationAudience {
  /** Answers what takes the page out again. */
  add: (page: AudiencePage) => () => void;
  send: AudiencePage['send'];
}

export function createDictationAudience(): DictationAudience {
  const pages = new Set<AudiencePage>();
  return {
    add(page) {
      pages.add(page);
      return () => pages.delete(page);
    },
    send(event, ...payload) {
      for (const page of pages) {
        try {
          if (page.isDestroyed()) pages.delete(page);
          else page.send(event, ...payload);
        } catch {
          // A page between two documents can't be reached; the next one reads how things stand.
        }
      }
    },
  };
}
