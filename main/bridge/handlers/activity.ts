import { recapName, recapPng } from '../checks/files.ts';
import { normalizeAnchor } from '../checks/values.ts';
import { type Handlers, handleFrom, type WindowServiceOf } from '../handler.ts';
import type { IpcInvoke } from '../tables/requests.ts';

type Activity = typeof IpcInvoke.activity;

export interface ActivityDeps {
  activity: WindowServiceOf<Activity>;
}

export function activityHandlers({ activity }: ActivityDeps): Handlers<Activity> {
  return {
    shareRecap: handleFrom((windowId, png, name, at) =>
      activity.shareRecap(windowId, recapPng(png), recapName(name), normalizeAnchor(at)),
    ),
  };
}
