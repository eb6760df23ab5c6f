import { useCallback, useRef, useState } from 'react';
import { type BusinessProfile, editBusiness, readBusiness } from '@/features/shop';
import { useLoaded } from '@/foundation/timing/useLoaded';

/** Saved when the seller presses the save button. */
const TYPED = ['name', 'category', 'description', 'city', 'quarter', 'address', 'hours', 'email', 'website'] as const;

export type TypedField = (typeof TYPED)[number];
/** Saved at once. */
export type ShopSwitch = 'on' | 'listed' | 'quiet' | 'web';
type Fields = Pick<BusinessProfile, TypedField | ShopSwitch>;

/**
 * The user's own shop in the settings form. Unsaved changes override the stored profile, so that neither a late
 * response nor a change on another screen reverts them.
 */
export function useShopForm(uid: string) {
  const { value: stored, failed, load, change } = useLoaded(useCallback(() => readBusiness(uid), [uid]));
  const [changed, setChanged] = useState<Fields>({});
  const latest = useRef<Fields>({});
  const saves = useRef({ running: 0, done: {} as Fields });
  const [isSaving, setSaving] = useState(false);

  const show = (fields: Fields) => {
    latest.current = fields;
    setChanged(fields);
  };

  const store = async () => {
    const fields = latest.current;
    if (!saves.current.running) saves.current.done = {};
    saves.current.running += 1;
    setSaving(true);
    try {
      await editBusiness(fields);
      Object.assign(saves.current.done, fields);
      change((old) => old && { ...old, ...fields });
    } finally {
      saves.current.running -= 1;
      if (!saves.current.running) {
        setSaving(false);
        // Text typed during the save stays unsaved. Switches show the stored value again, so a refused one moves back.
        const waiting = TYPED.filter((name) => name in latest.current).filter(
          (name) => latest.current[name] !== saves.current.done[name],
        );
        show(Object.fromEntries(waiting.map((name) => [name, latest.current[name]])));
      }
    }
  };

  return {
    shop: stored && { ...stored, ...changed },
    failed,
    load,
    isSaving,
    hasUnsaved: TYPED.some((name) => name in changed),
    type: (name: TypedField, value: string) => show({ ...latest.current, [name]: value }),
    /** Rejects when saving fails. The typed text then stays for another try. */
    save: store,
    /** Also saves the typed text. */
    turn(name: ShopSwitch, on: boolean): Promise<void> {
      show({ ...latest.current, [name]: on });
      return store();
    },
  };
}
