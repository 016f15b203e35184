/** The device service knows which rings belong to an account. It answers bare, or wraps what it says. */
import { z } from 'zod';
import { DEVICE_SERVICE_PATHS, type RingBinding } from '../../main/account/back-end/device-service.ts';
import type { AccountRecords } from './back-end/account-records.ts';
import { createRouter, Refusal, type Router } from './server/router.ts';
import type { WhoAsks } from './sign-in/people.ts';

const Query = z.object({ sn: z.string() });

export interface DeviceServiceDeps {
  whoAsks: WhoAsks;
  accountOf: (personId: string) => AccountRecords;
}

export function createDeviceService({ whoAsks, accountOf }: DeviceServiceDeps): Router {
  const router = createRouter((status, detail) => Response.json({ error: detail }, { status }));

  function accountAsking(request: Request): AccountRecords {
    const person = whoAsks(request);
    if (!person) throw new Refusal(401, 'unauthorized');
    return accountOf(person.id);
  }

  function answer({ wrapsRingAnswers }: AccountRecords, data: object): Response {
    return Response.json(wrapsRingAnswers ? { success: true, data } : data);
  }

  router.route('GET', `/api/${DEVICE_SERVICE_PATHS.list}`, (request) => {
    const account = accountAsking(request);
    return answer(account, account.rings);
  });

  router.route('POST', `/api/${DEVICE_SERVICE_PATHS.bindStatus}`, async (request) => {
    const account = accountAsking(request);
    const { sn } = Query.parse(await request.json());
    const isBinding = account.rings.some((ring) => ring.sn === sn);
    const binding: RingBinding = isBinding ? { isBinding, bindKey: `key-of-${sn}` } : { isBinding };
    return answer(account, binding);
  });

  return router;
}
