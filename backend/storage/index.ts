// Stored files: the server side of the client library's `storage`.
import { join } from 'node:path';
import type { Claims, Row } from '../db/types.ts';
import { type Context, json, type Params, parseJson, type Route, type Service } from '../http.ts';
import { download } from './download.ts';
import { badRequest, errorAnswer, noBucket, noObject, StorageError } from './errors.ts';
import { Files } from './files.ts';
import {
  checkContent,
  findBucket,
  findObjects,
  listFolder,
  mayWrite,
  moveObject,
  type ObjectRow,
  type Place,
  removeObjects,
  saveObject,
} from './objects.ts';
import { bodyOf, upload } from './upload.ts';

/** Handlers check the caller themselves, because signed links work without one. */
type Handler = (request: Request, context: Storage, place: Place) => Promise<Response>;
type Storage = Context & { files: Files; body: ReturnType<typeof bodyOf> };

const filesOf = ({ settings }: Context) => new Files(join(settings.folder, 'files'));
const SERVICE: Claims = { role: 'service_role' };

function route(method: Route['method'], path: string, handle: Handler, streamed = false): Route {
  return {
    method,
    path: `/storage/v1/object${path}`,
    streamed,
    limit: streamed ? 64 << 20 : 1 << 20,
    async handle(request, context, { bucket = '', path: name = '' }: Params) {
      const body = bodyOf(request);
      try {
        return await handle(request, { ...context, files: filesOf(context), body }, { bucket, name });
      } catch (error) {
        await body.skip();
        return errorAnswer(error);
      }
    },
  };
}

async function objectIn(request: Request): Promise<Row> {
  const body = await request
    .text()
    .then(parseJson)
    .catch(() => undefined);
  if (typeof body !== 'object' || body === null) throw badRequest('The body must be a JSON object');
  return body as Row;
}

function textsOf(value: unknown): string[] {
  if (!Array.isArray(value) || value.length > 1000 || value.some((entry) => typeof entry !== 'string')) {
    throw badRequest('A list of at most 1000 paths is needed');
  }
  return value as string[];
}

async function seenBy({ db }: Context, claims: Claims, { bucket, name }: Place): Promise<ObjectRow> {
  const [object] = await findObjects(db, claims, bucket, [name]);
  if (!object) throw noObject();
  return object;
}

const replaces = (request: Request) => request.method === 'PUT' || request.headers.get('x-upsert') === 'true';

// Files themselves ---------------------------------------------------------------------------------------------------

const write: Handler = async (request, context, place) => {
  const claims = context.keys.claimsOf(request);
  await findBucket(context.db, place.bucket);
  await mayWrite(context.db, claims, place, replaces(request));
  return json(200, await upload(context, request, place, { replace: replaces(request), owner: claims.sub }));
};

const read: Handler = async (request, context, place) => {
  const object = await seenBy(context, context.keys.claimsOf(request), place);
  return download(context.files, object, request, false);
};

const readPublic: Handler = async (request, context, place) => {
  if (!(await findBucket(context.db, place.bucket)).public) throw noBucket();
  return download(context.files, await seenBy(context, SERVICE, place), request, true);
};

const info: Handler = async (request, context, place) => {
  const object = await seenBy(context, context.keys.claimsOf(request), place);
  const { id, name, bucket_id, version, metadata, user_metadata, created_at, updated_at } = object;
  return json(200, {
    id,
    name,
    bucket_id,
    version,
    created_at,
    size: metadata.size,
    content_type: metadata.mimetype,
    cache_control: metadata.cacheControl,
    etag: `"${version}"`,
    last_modified: updated_at,
    metadata: user_metadata ?? {},
  });
};

// Links --------------------------------------------------------------------------------------------------------------

type Use = 'read' | 'write';
const linkOf = ({ keys }: Context, use: Use, { bucket, name }: Place, seconds: number, more: Row = {}) => {
  const token = keys.signToken({ ...more, use, url: `${bucket}/${name}` }, seconds);
  // Not URL-encoded, because the client library does that.
  return `/object/${use === 'read' ? 'sign' : 'upload/sign'}/${bucket}/${name}?token=${token}`;
};

/** The content of a link's token. Throws if the token is for another file or another use. */
function linkRight(request: Request, { keys }: Context, use: Use, { bucket, name }: Place): Row {
  const right = keys.verifyToken(new URL(request.url).searchParams.get('token') ?? '');
  if (right.use !== use || right.url !== `${bucket}/${name}`) {
    throw new StorageError(400, 'InvalidSignature', 'InvalidSignature', 'The link is not for this file');
  }
  return right;
}

function secondsOf(value: unknown): number {
  if (!Number.isSafeInteger(value) || Number(value) < 1) throw badRequest('expiresIn must be a number of seconds');
  return Number(value);
}

const sign: Handler = async (request, context, place) => {
  const claims = context.keys.claimsOf(request);
  const seconds = secondsOf((await objectIn(request)).expiresIn);
  await seenBy(context, claims, place);
  return json(200, { signedURL: linkOf(context, 'read', place, seconds) });
};

const signMany: Handler = async (request, context, { bucket }) => {
  const claims = context.keys.claimsOf(request);
  const { expiresIn, paths } = await objectIn(request);
  const [seconds, names] = [secondsOf(expiresIn), textsOf(paths)];
  const seen = new Set((await findObjects(context.db, claims, bucket, names)).map(({ name }) => name));
  const answer = names.map((name) =>
    seen.has(name)
      ? { error: null, path: name, signedURL: linkOf(context, 'read', { bucket, name }, seconds) }
      : { error: 'Either the object does not exist or you do not have access to it', path: name, signedURL: null },
  );
  return json(200, answer);
};

const readLink: Handler = async (request, context, place) => {
  linkRight(request, context, 'read', place);
  return download(context.files, await seenBy(context, SERVICE, place), request, true);
};

const UPLOAD_LINK_SECONDS = 2 * 3600;

const signUpload: Handler = async (request, context, place) => {
  const claims = context.keys.claimsOf(request);
  const replace = replaces(request);
  await findBucket(context.db, place.bucket);
  await mayWrite(context.db, claims, place, replace);
  return json(200, { url: linkOf(context, 'write', place, UPLOAD_LINK_SECONDS, { replace, owner: claims.sub }) });
};

const writeLink: Handler = async (request, context, place) => {
  const { replace, owner } = linkRight(request, context, 'write', place);
  return json(
    200,
    await upload(context, request, place, { replace: replace === true, owner: owner as string | undefined }),
  );
};

// Folders and places -------------------------------------------------------------------------------------------------

const list: Handler = async (request, context, { bucket }) => {
  const claims = context.keys.claimsOf(request);
  return json(200, await listFolder(context.db, claims, bucket, await objectIn(request)));
};

const remove: Handler = async (request, context, { bucket }) => {
  const claims = context.keys.claimsOf(request);
  const gone = await removeObjects(context.db, claims, bucket, textsOf((await objectIn(request)).prefixes));
  await context.files.remove(gone.map(({ version }) => version));
  return json(200, gone);
};

/** The source and the destination of a copy or move. */
async function placesOf(request: Request) {
  const { bucketId, sourceKey, destinationKey, destinationBucket = bucketId } = await objectIn(request);
  const [bucket = '', from = '', to = '', target = ''] = textsOf([
    bucketId,
    sourceKey,
    destinationKey,
    destinationBucket,
  ]);
  return { from: { bucket, name: from }, to: { bucket: target, name: to } };
}

const copy: Handler = async (request, context, _) => {
  const claims = context.keys.claimsOf(request);
  const { from, to } = await placesOf(request);
  const replace = replaces(request);
  const { version, metadata, user_metadata } = await seenBy(context, claims, from);
  checkContent(await findBucket(context.db, to.bucket), metadata.size, metadata.mimetype);
  await mayWrite(context.db, claims, to, replace);
  const copied = await context.files.copy(version);
  const object = {
    owner: claims.sub,
    version: copied,
    metadata: { ...metadata, eTag: `"${copied}"` },
    userMetadata: user_metadata,
  };
  try {
    const saved = await saveObject(context.db, to, replace, object);
    if (saved?.old) await context.files.remove([saved.old]);
    return json(200, { Id: saved?.id, Key: `${to.bucket}/${to.name}` });
  } catch (error) {
    await context.files.remove([copied]);
    throw error;
  }
};

const move: Handler = async (request, context, _) => {
  const claims = context.keys.claimsOf(request);
  const { from, to } = await placesOf(request);
  const { metadata } = await seenBy(context, claims, from);
  checkContent(await findBucket(context.db, to.bucket), metadata.size, metadata.mimetype);
  if (!(await moveObject(context.db, claims, from, to))) throw noObject();
  return json(200, { message: 'Successfully moved' });
};

async function start(context: Context) {
  const rows = await context.db.system<{ version: string }>(
    'select version from storage.objects where version is not null',
  );
  await filesOf(context).sweep(new Set(rows.map(({ version }) => version)));
  return undefined;
}

export const storage: Service = {
  start,
  // The first matching route answers, so fixed words come before bucket names.
  routes: [
    route('POST', '/copy', copy),
    route('POST', '/move', move),
    route('POST', '/list/:bucket', list),
    route('POST', '/sign/:bucket', signMany),
    route('POST', '/sign/:bucket/*path', sign),
    route('GET', '/sign/:bucket/*path', readLink),
    route('POST', '/upload/sign/:bucket/*path', signUpload),
    route('PUT', '/upload/sign/:bucket/*path', writeLink, true),
    route('GET', '/info/:bucket/*path', info),
    route('GET', '/public/:bucket/*path', readPublic),
    route('GET', '/authenticated/:bucket/*path', read),
    route('GET', '/:bucket/*path', read),
    route('POST', '/:bucket/*path', write, true),
    route('PUT', '/:bucket/*path', write, true),
    route('DELETE', '/:bucket', remove),
  ],
};
