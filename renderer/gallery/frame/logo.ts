/** A picture that an application might have. */
export const LOGO =
  'data:image/svg+xml,%3Csvg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 20 20"%3E%3Crect width="20" height="20" rx="5" fill="%232f6fde"/%3E%3Cpath d="M6 10.5 9 13.5 14.5 7" fill="none" stroke="white" stroke-width="2"/%3E%3C/svg%3E';
