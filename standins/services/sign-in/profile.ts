/*
 * Lets the application read and change the profile of the person who is signed in, and serves the
 * pictures. The profile routes go from the session id in the query to the client's session and on
 * to the person's record, which they change in place. The picture route looks through the records
 * by picture id alone.
 */
import { randomUUID } from 'node:crypto';
import { Refusal } from '../server/router.ts';
import { type Asked, formOf, type SignInApi } from './api.ts';
import { sessionOf } from './clients.ts';
import { emailAddressId, type Person } from './people.ts';

const PICTURE_TYPES = ['image/png', 'image/jpeg', 'image/webp', 'image/gif'];

/** The profile of who is signed in, with a picture that anyone may load by its address. */
export function addProfile({ records, router, route }: SignInApi): void {
  route('GET', '/v1/me', (asked) => ({ response: userResource(personOf(asked), asked.address.origin) }));

  route('PATCH', '/v1/me', async (asked) => {
    const person = personOf(asked);
    const form = await formOf(asked.request);
    // A field that is left out keeps its old value, while one sent empty overwrites it and is then
    // told as null.
    person.firstName = form.get('first_name') ?? person.firstName;
    person.lastName = form.get('last_name') ?? person.lastName;
    return { response: userResource(person, asked.address.origin) };
  });

  route('POST', '/v1/me/profile_image', async (asked) => {
    const person = personOf(asked);
    const file = (await asked.request.formData()).get('file');
    // A missing field or a plain text one isn't a File, so it is refused like a wrong type.
    if (!(file instanceof File) || !PICTURE_TYPES.includes(file.type)) {
      throw new Refusal(422, 'form_param_format_invalid');
    }
    const bytes = Buffer.from(await file.arrayBuffer()).toString('base64');
    // Each upload gets a new id. The address of the picture before it answers 404 from then on.
    person.picture = { id: randomUUID(), type: file.type, bytes };
    return { response: { object: 'image', name: file.name } };
  });

  router.route('GET', '/pictures/{id}', (_request, parameter) => {
    const picture = records.people.find((person) => person.picture?.id === parameter('id'))?.picture;
    if (!picture) throw new Refusal(404, 'resource_not_found');
    return new Response(Buffer.from(picture.bytes, 'base64'), { headers: { 'content-type': picture.type } });
  });

  function personOf({ client, address }: Pick<Asked<string>, 'client' | 'address'>): Person {
    // The session must belong to the calling client: a missing id or one of another client ends in
    // a 404 here, before any person is looked up.
    const { personId } = sessionOf(client, address.searchParams.get('_clerk_session_id'));
    const person = records.people.find(({ id }) => id === personId);
    if (!person) throw new Refusal(404, 'resource_not_found');
    return person;
  }
}

/**
 * Names are held as empty strings but told as null, hence `||` and not `??`.
 */
function userResource({ id, firstName, lastName, email, picture }: Person, origin: string) {
  return {
    object: 'user',
    id,
    first_name: firstName || null,
    last_name: lastName || null,
    primary_email_address_id: emailAddressId(id),
    email_addresses: [{ id: emailAddressId(id), email_address: email }],
    has_image: picture !== undefined,
    image_url: picture ? `${origin}/pictures/${picture.id}` : null,
  };
}
