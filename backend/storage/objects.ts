// The database rows of stored files, read and written with the caller's permissions.
import { quoted } from '../db/quote.ts';
import type { Claims, Database, Row } from '../db/types.ts';
import { badRequest, noBucket, StorageError } from './errors.ts';

export interface Place {
  bucket: string;
  name: string;
}

export interface ObjectRow extends Row {
  id: string;
  name: string;
  bucket_id: string;
  version: string;
  metadata: { size: number; mimetype: string; cacheControl: string };
  user_metadata: Row | null;
  created_at: string;
  updated_at: string;
}

interface Bucket extends Row {
  id: string;
  public: boolean;
  file_size_limit: number | null;
  allowed_mime_types: string[] | null;
}

const MAX_SIZE = 50 << 20;
const COLUMNS = 'id, name, bucket_id, version, metadata, user_metadata, created_at, updated_at';

/** Allows the same characters in names as the hosted service. */
function checkName(name: string) {
  const fits = /^[\w/!.*'()&$@=;:+,? -]{1,1024}$/.test(name) && !name.split('/').some((part) => /^\.{0,2}$/.test(part));
  if (!fits) throw new StorageError(400, 'InvalidKey', 'InvalidKey', `Invalid key: ${name}`);
}

const at = ({ bucket, name }: Place) => `bucket_id = ${quoted(bucket)} and name = ${quoted(name)}`;

export async function findBucket(db: Database, id: string): Promise<Bucket> {
  const [bucket] = await db.system<Bucket>('select * from storage.buckets where id = $1', [id]);
  if (!bucket) throw noBucket();
  return bucket;
}

/** Throws if the bucket does not accept a file of this size or type. */
export function checkContent(bucket: Bucket, size: number, type?: string) {
  if (size > Math.min(bucket.file_size_limit ?? MAX_SIZE, MAX_SIZE)) {
    throw new StorageError(413, 'EntityTooLarge', 'Payload too large', 'The object exceeded the maximum allowed size');
  }
  const plain = type?.split(';')[0]?.trim().toLowerCase();
  const allowed = bucket.allowed_mime_types;
  if (plain === undefined || !allowed?.length) return;
  if (
    !allowed.some(
      (kind) => kind === plain || kind === '*/*' || (kind.endsWith('/*') && plain.startsWith(kind.slice(0, -1))),
    )
  ) {
    throw new StorageError(415, 'InvalidMimeType', 'invalid_mime_type', `mime type ${plain} is not supported`);
  }
}

/** Returns those of the named objects that the caller may see. */
export async function findObjects(db: Database, claims: Claims, bucket: string, names: string[]): Promise<ObjectRow[]> {
  if (names.length === 0) return [];
  const sql = `select ${COLUMNS} from storage.objects where bucket_id = ${quoted(bucket)} and name in (${names.map(quoted).join()})`;
  const [rows = []] = await db.asCaller(claims, sql, { readOnly: true });
  return rows as ObjectRow[];
}

/** Throws if the caller may not write there, or if an object exists that must not be replaced. */
export async function mayWrite(db: Database, claims: Claims, place: Place, replace: boolean) {
  checkName(place.name);
  const owner = claims.sub ? quoted(claims.sub) : 'null';
  const conflict = replace
    ? 'on conflict (bucket_id, name) do update set owner = excluded.owner, owner_id = excluded.owner_id, version = excluded.version'
    : '';
  await db.probe(
    claims,
    `insert into storage.objects (bucket_id, name, owner, owner_id, version)
     values (${quoted(place.bucket)}, ${quoted(place.name)}, ${owner}, ${owner}, '') ${conflict}`,
  );
}

/** Saves the row of a written file. Returns the version that it replaces as `old`; its file can be deleted. */
export async function saveObject(
  db: Database,
  place: Place,
  replace: boolean,
  object: { owner?: string; version: string; metadata: Row; userMetadata: Row | null },
) {
  const conflict = `on conflict (bucket_id, name) do update set owner = excluded.owner, owner_id = excluded.owner_id,
    version = excluded.version, metadata = excluded.metadata, user_metadata = excluded.user_metadata, updated_at = now()`;
  const [row] = await db.system<{ id: string; old: string | null }>(
    `with old as (select version from storage.objects where bucket_id = $1 and name = $2)
     insert into storage.objects (bucket_id, name, owner, owner_id, version, metadata, user_metadata)
     values ($1, $2, $3::uuid, $3::text, $4, $5, $6) ${replace ? conflict : ''}
     returning id, (select version from old) as old`,
    [
      place.bucket,
      place.name,
      object.owner ?? null,
      object.version,
      JSON.stringify(object.metadata),
      object.userMetadata && JSON.stringify(object.userMetadata),
    ],
  );
  return row;
}

export async function moveObject(db: Database, claims: Claims, from: Place, to: Place): Promise<boolean> {
  checkName(to.name);
  const [rows = []] = await db.asCaller(
    claims,
    `update storage.objects set bucket_id = ${quoted(to.bucket)}, name = ${quoted(to.name)}, updated_at = now()
     where ${at(from)} returning id`,
  );
  return rows.length > 0;
}

export async function removeObjects(
  db: Database,
  claims: Claims,
  bucket: string,
  names: string[],
): Promise<ObjectRow[]> {
  if (names.length === 0) return [];
  const [rows = []] = await db.asCaller(
    claims,
    `delete from storage.objects where bucket_id = ${quoted(bucket)} and name in (${names.map(quoted).join()}) returning *`,
  );
  return rows as ObjectRow[];
}

const SORTED = ['name', 'updated_at', 'created_at', 'last_accessed_at'];

/** The direct contents of a folder, subfolders first. Subfolders have a name and nothing else. */
export async function listFolder(db: Database, claims: Claims, bucket: string, options: Row): Promise<Row[]> {
  const { prefix = '', search = '', limit = 100, offset = 0, sortBy } = options;
  const sort = (sortBy ?? {}) as { column?: string; order?: string };
  const [column, order] = [sort.column ?? 'name', sort.order === 'desc' ? 'desc' : 'asc'];
  const numbers = [limit, offset].every((value) => Number.isSafeInteger(value) && Number(value) >= 0);
  if (typeof prefix !== 'string' || typeof search !== 'string' || !numbers || !SORTED.includes(column)) {
    throw badRequest('The options of the list are malformed');
  }
  const folder = prefix === '' || prefix.endsWith('/') ? prefix : `${prefix}/`;
  const answers = await db.asCaller(
    claims,
    // With this setting, policies can distinguish a listing from access to one object, as on the hosted service.
    `select set_config('storage.operation', 'storage.object.list', true);
     with found as (
       select *, substr(name, ${[...folder].length + 1}) as rest from storage.objects
       where bucket_id = ${quoted(bucket)} and starts_with(name, ${quoted(folder)})),
     entries as (
       select rest as name, id, updated_at, created_at, last_accessed_at, metadata from found where strpos(rest, '/') = 0
       union all
       select distinct split_part(rest, '/', 1), null::uuid, null::timestamptz, null::timestamptz, null::timestamptz, null::jsonb
       from found where strpos(rest, '/') > 0)
     select * from entries where strpos(lower(name), lower(${quoted(search)})) > 0 or ${quoted(search)} = ''
     order by id is not null, ${column} ${order}, name limit ${Math.min(Number(limit), 1000)} offset ${Number(offset)}`,
    { readOnly: true },
  );
  return answers.at(-1) ?? [];
}
