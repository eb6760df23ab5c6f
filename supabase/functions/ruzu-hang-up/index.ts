/**
 * Disconnects people from the media rooms of calls that they may not hear any more, or have left. The database calls this
 * function. It needs no authentication, because it takes no input and returns nothing.
 */
import { afterAnswer } from '../_shared/afterAnswer.ts';
import { handler } from '../_shared/answers.ts';
import { ask } from '../_shared/clients.ts';
import { ifThere, mediaRooms } from '../_shared/rooms.ts';

async function cutOff({ service }: ReturnType<typeof mediaRooms>) {
  const absent = await ask<{ person: string; room: string }[]>('calls_to_cut', {});
  await Promise.all(absent.map(({ person, room }) => ifThere(service.removeParticipant(room, person))));
}

export default handler(async () => {
  afterAnswer(cutOff(mediaRooms()));
  return {};
});
