/** What the phone itself does for a call on its screen. */
import { useEffect } from 'react';
import { RuzuCall } from '@/foundation/phone/companion';

interface OnPhone {
  active: boolean;
  title: string;
  /** A picture is sent or shown. */
  hasPictures: boolean;
  /** The service needs the right to film, too. */
  usesCamera: boolean;
  isAtEar: boolean;
}

export function usePhone({ active, title, hasPictures, usesCamera, isAtEar }: OnPhone): void {
  // The screen turns off at the cheek.
  const isNear = active && isAtEar && !hasPictures;
  useEffect(() => {
    RuzuCall.setProximity(isNear);
    return () => RuzuCall.setProximity(false);
  }, [isNear]);

  // Whoever ends the call ends the service.
  useEffect(() => {
    if (active) RuzuCall.startCallService(usesCamera, title);
  }, [active, usesCamera, title]);

  const mayShrink = active && hasPictures;
  useEffect(() => {
    RuzuCall.setPictureInPicture(mayShrink);
    return () => RuzuCall.setPictureInPicture(false);
  }, [mayShrink]);
}
