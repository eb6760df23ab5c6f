/**
 * Takes those whom the team has just suspended out of the media rooms. The database calls it. Anybody may: it takes nothing from
 * the caller and tells nothing.
 */
import { handler } from '../_shared/answers.ts';
import { ask } from '../_shared/clients.ts';
import { ifThere, mediaRooms } from '../_shared/rooms.ts';

export default handler(async () => {
  const { service } = mediaRooms();
  const passes = await ask<{ person: string; room: string }[]>('calls_to_cut', {});
  await Promise.all(passes.map(({ person, room }) => ifThere(service.removeParticipant(room, person))));
  return {};
});
