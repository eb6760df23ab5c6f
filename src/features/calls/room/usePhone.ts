/** Phone features of a visible call: proximity sensor, call service and picture-in-picture. */
import { useEffect } from 'react';
import { RuzuCall } from '@/foundation/phone/companion';

interface OnPhone {
  active: boolean;
  title: string;
  /** A video is sent or shown. */
  hasPictures: boolean;
  /** The call service needs access to the camera too. */
  usesCamera: boolean;
  isAtEar: boolean;
}

export function usePhone({ active, title, hasPictures, usesCamera, isAtEar }: OnPhone): void {
  // The proximity sensor turns the screen off while the phone is at the ear.
  const isNear = active && isAtEar && !hasPictures;
  useEffect(() => {
    RuzuCall.setProximity(isNear);
    return () => RuzuCall.setProximity(false);
  }, [isNear]);

  // There is no cleanup, because the screen that ends the call also stops the service.
  useEffect(() => {
    if (active) RuzuCall.startCallService(usesCamera, title);
  }, [active, usesCamera, title]);

  const mayShrink = active && hasPictures;
  useEffect(() => {
    RuzuCall.setPictureInPicture(mayShrink);
    return () => RuzuCall.setPictureInPicture(false);
  }, [mayShrink]);
}
