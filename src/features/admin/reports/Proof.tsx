/*
 * Loads the details of one user report and shows its category, the quoted messages and the
 * attached pictures. The effect fetches the details first and then exchanges the attachment paths
 * for signed links, so the text can appear before the pictures do. Until details arrive, or if
 * there are none, nothing is drawn.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Picture } from '@/bubbles/media/Picture';
import { reasonLabel } from '@/features/reporting';
import { supabase } from '@/foundation/backend/backend';
import { Tap } from '@/foundation/ui/kit';
import { colors, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { labelled } from '@/i18n/labelled';
import { Badge, Box, Line, Muted } from '../kit';
import { type ReportDetail, reportDetail } from '../service';

/**
 * In seconds, so a link works for one hour after it is made.
 */
const LINK_SECONDS = 3600;

/**
 * Null or empty paths return at once without a storage request, and a reply without data also
 * gives an empty list.
 */
async function photoLinks(paths: string[] | null): Promise<string[]> {
  if (!paths?.length) return [];
  const { data } = await supabase.storage.from('report-evidence').createSignedUrls(paths, LINK_SECONDS);
  // flatMap drops entries without a link, because an empty array adds nothing: links "a", none and
  // "b" become "a" and "b".
  return (data ?? []).flatMap(({ signedUrl }) => signedUrl || []);
}

/** The messages and screenshots that the reporter attached. */
export function Proof({ id }: { id: string }) {
  const { t, lang } = useI18n();
  const [detail, setDetail] = useState<ReportDetail | null>(null);
  const [photos, setPhotos] = useState<string[]>([]);
  // The link of the one enlarged picture, or undefined when all are small. Pressing another
  // picture therefore shrinks the previous one.
  const [large, setLarge] = useState<string>();

  useEffect(() => {
    // Checked after each wait. The cleanup clears it on unmount or when the id changes, so a late
    // answer cannot replace the evidence of a newer report.
    let isShown = true;
    reportDetail(id)
      .then(async (found) => {
        if (!isShown) return;
        setDetail(found);
        const links = await photoLinks(found?.attachments ?? null);
        if (isShown) setPhotos(links);
      })
      // The report is still useful without the evidence.
      .catch(() => {});
    return () => {
      isShown = false;
    };
  }, [id]);

  if (!detail) return null;
  // The message text is also called t in the data and is renamed here, since t is already the
  // dictionary. The me flag marks the reporter's own lines.
  const lines = (detail.evidence ?? []).map(({ t: text, me }) =>
    labelled(me ? t.admRpReporter : t.admRpOther, text, lang),
  );
  return (
    <View style={styles.proof}>
      <Line>
        <Badge tone="warn" text={reasonLabel(detail.category, t)} />
        {lines.length + photos.length > 0 && <Muted>{t.admRpProof}</Muted>}
      </Line>
      {lines.length > 0 && <Box title={t.admRpMessages}>{lines.join('\n')}</Box>}
      {photos.length > 0 && (
        <Line>
          {photos.map((uri) => (
            <Tap
              key={uri}
              role="button"
              aria-label={t.admRpShots}
              aria-expanded={uri === large}
              onPress={() => setLarge(uri === large ? undefined : uri)}
            >
              <View style={uri === large ? styles.large : styles.small}>
                <Picture id={uri} uri={uri} fit={uri === large ? 'contain' : 'cover'} />
              </View>
            </Tap>
          ))}
        </Line>
      )}
    </View>
  );
}

/**
 * Shared by both picture sizes. The const assertion keeps "hidden" as a literal type, which the
 * style types require.
 */
const photo = { borderRadius: radius.sm, overflow: 'hidden', backgroundColor: colors.lineSoft } as const;
const styles = StyleSheet.create({
  proof: { gap: space(2) },
  small: { ...photo, width: 90, height: 90 },
  large: { ...photo, width: 300, height: 400, maxWidth: '100%' },
});
