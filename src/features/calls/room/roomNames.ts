/** The media rooms that can have a host. The same names go into their procedures and host actions. */
export const callRoomName = (callId: string): string => `call-${callId}`;
export const linkRoomName = (code: string): string => `link-${code}`;
