/** How much a notification about voices tells. */
export const NOTIFICATION_DETAILS = ['minimal', 'standard', 'detailed'] as const;
export type NotificationDetail = (typeof NOTIFICATION_DETAILS)[number];

export interface VoiceSettings {
  /** Absent until the user has answered: there is no default for remembering voices. */
  memoryEnabled?: boolean;
  notificationDetail: NotificationDetail;
  /** The user put the question off, until the next sign-in. */
  askedLater?: true;
}
