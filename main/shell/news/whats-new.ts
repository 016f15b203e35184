/** News of the application: releases from the guide's site, announcements from the back end. */

export interface Highlight {
  title: string;
  body: string;
  image: string | null;
  alt: string | null;
}

export interface Release {
  version: string;
  date: string;
  title: string;
  url: string;
  highlights: Highlight[];
}

export interface Releases {
  /** Newest first. */
  releases: Release[];
}

export interface Announcement {
  key: string;
  date: string;
  title: string;
  /** Shown by itself, in one window. */
  popup: boolean;
  url: string;
  linkLabel?: string;
  highlights: Highlight[];
  more: string[];
  seen: boolean;
}
