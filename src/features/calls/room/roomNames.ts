/** Names of the media rooms that can have a host. The backend's procedures and host actions use the same names. */
export const callRoomName = (callId: string): string => `call-${callId}`;
export const linkRoomName = (code: string): string => `link-${code}`;
