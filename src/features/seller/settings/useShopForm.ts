import { useCallback, useRef, useState } from 'react';
import { type BusinessProfile, editBusiness, readBusiness } from '@/features/shop';
import { useLoaded } from '@/foundation/timing/useLoaded';

/** Stored when the seller says so. */
const TYPED = ['name', 'category', 'description', 'city', 'quarter', 'address', 'hours', 'email', 'website'] as const;

export type TypedField = (typeof TYPED)[number];
/** Each stored at once. */
export type ShopSwitch = 'on' | 'listed' | 'quiet' | 'web';
type Fields = Pick<BusinessProfile, TypedField | ShopSwitch>;

/**
 * The user's own shop while they change it. What they change lies over what is stored until it is stored too, so neither a
 * late answer nor another screen's change takes it back.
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
      await editBusiness(uid, fields);
      Object.assign(saves.current.done, fields);
      change((old) => old && { ...old, ...fields });
    } finally {
      saves.current.running -= 1;
      if (!saves.current.running) {
        setSaving(false);
        // What was typed meanwhile still waits. Switches show what is stored, so a refused one goes back.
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
    /** Rejects when it was not stored; what was typed then stays to be tried again. */
    save: store,
    /** Stores what was typed too. */
    turn(name: ShopSwitch, on: boolean): Promise<void> {
      show({ ...latest.current, [name]: on });
      return store();
    },
  };
}
