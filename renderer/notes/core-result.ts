/** What the back end made: it is told when the user first saw it. */
export interface CoreResult {
  id: string;
  version: string;
}
