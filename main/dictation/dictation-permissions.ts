/** What the system has to allow before dictation works. */
export const DICTATION_PERMISSIONS = ['microphone', 'accessibility', 'inputMonitoring'] as const;
export type DictationPermission = (typeof DICTATION_PERMISSIONS)[number];

export type PermissionState = 'granted' | 'denied' | 'notDetermined';
export type DictationPermissions = Record<DictationPermission, PermissionState>;
