/**
 * The project in which this build's events are counted: a build for release puts its own here. The key only lets
 * events in and is no secret. A build without one reports nothing.
 */
export const ANALYTICS_PROJECT: { key?: string; endpoint: string } = {
  key: 'development',
  endpoint: 'https://events.noriva.example',
};
