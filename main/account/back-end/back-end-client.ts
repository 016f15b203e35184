/**
 * The one client of the product's back end and of its device service. It keeps nothing between calls: what a
 * request belongs to is the sign-in under which it began.
 */
import { schedule as systemSchedule } from '../../base/schedule.ts';
import { createDeviceService } from './device-service.ts';
import { deleteFiles, getFilePutUrl } from './files.ts';
import { createCall, operationsOf } from './operation.ts';
import { listContacts, listPersons } from './persons.ts';
import { getPlaceMap, suggestNextMessage } from './product-ai.ts';
import { createRequests, type RequestsDeps } from './requests.ts';
import { deleteSessions } from './session-deletion.ts';
import { createSignedStorage } from './signed-storage.ts';
import { clientOperations } from './table.ts';
import { ensureUser } from './users.ts';

export interface QuarroApiDeps extends Omit<RequestsDeps, 'schedule'> {
  /** Where the device service is; an environment may have none. */
  deviceApiUrl?: string;
  /**
   * Left out of the inherited fields and put back as optional: without it the system's schedule is
   * used, and a test can pass a clock that it moves by hand.
   */
  schedule?: RequestsDeps['schedule'];
}

export type QuarroApi = ReturnType<typeof createQuarroApi>;

/**
 * The table's functions, the device service and the composed functions all share the one requests
 * object made here. Signed storage gets only fetch and the schedule, so its traffic does not pass
 * through requests.
 */
export function createQuarroApi({ deviceApiUrl, schedule = systemSchedule, ...deps }: QuarroApiDeps) {
  const { generation, fetch } = deps;
  const requests = createRequests({ ...deps, schedule });
  const call = createCall(requests);
  const storage = createSignedStorage({ fetch, schedule });
  const { createDirectory, ...operations } = operationsOf(clientOperations, call);
  return {
    ...operations,
    written: requests.written,
    counted: requests.counted,
    ...createDeviceService(requests, deviceApiUrl),
    ...storage,
    // Must stay below the spread of storage, which has an uploadObject of its own: the later
    // member wins, and only this one hands the upload's promise to requests.counted.
    uploadObject: (...sent: Parameters<typeof storage.uploadObject>) =>
      requests.counted(storage.uploadObject(...sent)),
    createDirectory,
    createRootDirectory: () => createDirectory('/'),
    // Goes out in batches of 100, one after another, so 250 ids take three requests. If one fails,
    // the call rejects and the statuses already gathered are lost, though those batches were sent.
    deleteFiles: (fileIds: readonly string[]) => deleteFiles(call, fileIds),
    deleteSessions: (sessionIds: readonly string[]) => deleteSessions(call, generation, sessionIds),
    ensureUser: () => ensureUser(call),
    getFilePutUrl: (fileId: string, size: number) => getFilePutUrl(call, fileId, size),
    getPlaceMap: (place: Parameters<typeof getPlaceMap>[1]) => getPlaceMap(requests, place),
    listContacts: () => listContacts(call),
    listPersons: () => listPersons(call),
    suggestNextMessage: (input: object) => suggestNextMessage(call, schedule, input),
  };
}
