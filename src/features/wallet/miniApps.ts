/** Partners' web pages that run inside the app. */
import { supabase } from '@/foundation/backend/backend';

export interface MiniApp {
  id: string;
  slug: string;
  name: string;
  description: string;
  category: string;
  /** Web address, or "builtin:" followed by the name of one of the app's own pages. */
  url: string;
  /** An emoji. */
  icon: string;
  color: string;
  owner: string | null;
}

const COLUMNS = 'id, slug, name, description, category, url, icon, color, owner';

export async function miniApps(): Promise<MiniApp[]> {
  const { data } = await supabase.from('mini_apps').select(COLUMNS).eq('approved', true).order('name').throwOnError();
  return data ?? [];
}

/** Null when this user may not open such an app. Rejects when the request fails. */
export async function miniApp(slug: string): Promise<MiniApp | null> {
  const { data } = await supabase.from('mini_apps').select(COLUMNS).eq('slug', slug).maybeSingle().throwOnError();
  return data;
}
