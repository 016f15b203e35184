/**
 * The project in which this build's events are counted. The key only lets events in and is no secret. A build
 * without one reports nothing.
 */
export const ANALYTICS_PROJECT: { key?: string; endpoint: string } = {
  key: 'nrv_Q7mZ2cLx9TtVb4KsYw1RfHn6PdJg3EuAa8BoCi5NkMe',
  endpoint: 'https://events.noriva.example',
};
