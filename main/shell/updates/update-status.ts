/** How an update stands, as the menus and the settings show it. */
export interface UpdateStatus {
  status:
    | 'idle'
    | 'checking'
    /** Windows: the last check found nothing newer. */
    | 'current'
    /** Windows: a newer version is offered, and not downloaded yet. */
    | 'available'
    | 'downloading'
    /** Downloaded. It is installed when the application quits. */
    | 'ready'
    | 'installing'
    | 'error'
    /** This copy can't update itself. */
    | 'blocked';
  version?: string;
  /** A whole number, once the download has told how far it is. */
  percent?: number;
  reason?: string;
}
