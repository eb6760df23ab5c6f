// Account management for servers, which requires the secret key.
import { json } from '../http.ts';
import { AuthError } from './errors.ts';
import { Body, requireSecretKey, route } from './requests.ts';
import { makeLink } from './signInLinks.ts';
import { changeUser, createUser, findUser, publicUser, type UserFields, type UserRow } from './users.ts';

/**
 * Accounts per page when `per_page` is absent, zero or not a number.
 */
const PAGE = 50;

/**
 * Absent fields stay undefined, which `changeUser` takes as "leave as it is". `confirmed` is true
 * only for a literal `true`, so sending `email_confirm: false` does not withdraw a confirmation.
 */
const fieldsOf = (body: Body): UserFields => ({
  email: body.text('email'),
  password: body.text('password'),
  phone: body.text('phone'),
  user_metadata: body.object('user_metadata'),
  app_metadata: body.object('app_metadata'),
  ban_duration: body.text('ban_duration'),
  confirmed: body.yes('email_confirm'),
});

const notFound = () => new AuthError(404, 'user_not_found', 'User not found');

const create = route('POST', '/admin/users', async (request, context) => {
  requireSecretKey(request, context);
  const fields = fieldsOf(await Body.of(request));
  return json(200, publicUser(await createUser(context.db, fields)));
});

const list = route('GET', '/admin/users', async (request, context) => {
  requireSecretKey(request, context);
  const { searchParams } = new URL(request.url);
  // A missing parameter becomes 0 and a word becomes NaN, and both fall back to `otherwise`. `2.9`
  // gives 2, and `-3` is raised to 1, so the offset below cannot be negative.
  const whole = (name: string, otherwise: number) =>
    Math.max(1, Math.trunc(Number(searchParams.get(name))) || otherwise);
  const [page, size] = [whole('page', 1), Math.min(whole('per_page', PAGE), 1000)];
  const [{ total } = { total: 0 }] = await context.db.system<{ total: number }>(
    'select count(*) as total from auth.users',
  );
  // The id breaks ties between accounts created at the same moment. Without it their order could
  // change between requests, and an account could show up on two pages or on none. Page 3 with
  // size 50 skips 100 rows.
  const users = await context.db.system<UserRow>(
    'select * from auth.users order by created_at desc, id limit $1 offset $2',
    [size, (page - 1) * size],
  );
  // 120 accounts at size 50 make 3 pages. Without accounts the last page is still 1, so the `last`
  // link points to a page that can be requested.
  const last = Math.max(1, Math.ceil(total / size));
  const link = (to: number, rel: string) => `</admin/users?page=${to}&per_page=${size}>; rel="${rel}"`;
  return json(
    200,
    { users: users.map(publicUser), aud: 'authenticated' },
    {
      'x-total-count': String(total),
      link: [...(page < last ? [link(page + 1, 'next')] : []), link(last, 'last')].join(', '),
    },
  );
});

/** A route for a single account. It validates the id first. */
const one = (
  method: 'GET' | 'PUT' | 'DELETE',
  answer: (user: UserRow, ...rest: Parameters<typeof requireSecretKey>) => Promise<Response>,
) =>
  route(method, '/admin/users/:id', async (request, context, { id = '' }) => {
    // Comes before the lookup, so callers without the key get the same refusal whether or not the
    // account exists.
    requireSecretKey(request, context);
    // A malformed id is answered like an unknown one and does not reach the database.
    if (!/^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i.test(id)) throw notFound();
    const user = await findUser(context.db, 'id', id);
    if (!user) throw notFound();
    return answer(user, request, context);
  });

const read = one('GET', async (user) => json(200, publicUser(user)));

/**
 * Passes no session to `changeUser`. A new password therefore ends every session of the account,
 * and it may equal the old one.
 */
const change = one('PUT', async (user, request, context) => {
  const fields = fieldsOf(await Body.of(request));
  return json(200, publicUser(await changeUser(context.db, user, fields)));
});

const remove = one('DELETE', async (user, request, context) => {
  // A request for soft deletion is refused before anything is removed, instead of being carried
  // out as a full deletion.
  const body = await Body.of(request);
  if (body.yes('should_soft_delete'))
    throw new AuthError(400, 'validation_failed', 'Accounts can only be deleted for good');
  await context.db.system('delete from auth.users where id = $1', [user.id]);
  return json(200, {});
});

const link = route('POST', '/admin/generate_link', async (request, context) => {
  requireSecretKey(request, context);
  const body = await Body.of(request);
  const fields = { email: body.text('email'), user_metadata: body.object('data') };
  // `made.type` can differ from the requested type: a magic link for an unknown email creates the
  // account and comes back as `signup`. The client has to send that type to `/verify`, because
  // `magiclink` does not accept the token of a new account.
  const made = await makeLink(context, body.text('type') ?? '', fields);
  return json(200, {
    ...publicUser(made.user),
    hashed_token: made.secret,
    verification_type: made.type,
    redirect_to: body.text('redirect_to') ?? '',
  });
});

export const adminRoutes = [create, list, read, change, remove, link];
