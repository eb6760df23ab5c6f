/** A product in a list: as a card with a large photo, or as a line of a menu. */
import { memo } from 'react';
import { StyleSheet } from 'react-native';
import { Box, Tap, Words } from '@/foundation/ui/kit';
import { useLargeText } from '@/foundation/ui/longWord';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { isolateNumber } from '@/i18n/isolateNumber';
import { attrSummary } from '../attributeSummary';
import { isFoodShop } from '../categories';
import { minutesLabel, priceLabel } from '../labels';
import { ProductPhoto } from '../ProductPhoto';
import { type Product, productPhotos } from '../products';

interface ProductCardProps {
  product: Product;
  category: string;
  /** Label of an unavailable product, such as "Sold out". */
  gone: string;
  /** Location of the shop. The shop's owner does not see it. */
  place?: string;
  isMine: boolean;
  onPress: (product: Product) => void;
}

export const ProductCard = memo(function ProductCard(props: ProductCardProps) {
  const { product, category, gone, place, isMine, onPress } = props;
  const { t, lang } = useI18n();
  const price = priceLabel(product, lang);
  const summary = attrSummary(category, product.attrs, lang);
  const where = isMine ? '' : product.location || place;
  return (
    <Tap
      role="button"
      onPress={() => onPress(product)}
      style={({ pressed }) => [styles.card, product.hidden && styles.hidden, pressed && styles.pressed]}
    >
      <Box>
        <ProductPhoto path={productPhotos(product)[0]} style={[styles.photo, product.sold_out && styles.faded]} />
        {product.sold_out && (
          <Box style={styles.tag}>
            <Words style={styles.tagText}>{gone}</Words>
          </Box>
        )}
      </Box>
      <Box style={styles.words}>
        <Words numberOfLines={2} style={styles.name}>
          {product.name}
        </Words>
        {!!price && <Words style={styles.price}>{isolateNumber(price)}</Words>}
        {!!summary && (
          <Words numberOfLines={1} style={styles.small}>
            {summary}
          </Words>
        )}
        {!!product.description && (
          <Words numberOfLines={2} style={styles.small}>
            {product.description}
          </Words>
        )}
        {!!where && (
          <Words numberOfLines={1} style={styles.small}>
            {`📍 ${where}`}
          </Words>
        )}
        {product.hidden && <Words style={styles.mark}>{t.productHidden}</Words>}
      </Box>
    </Tap>
  );
});

export const MenuLine = memo(function MenuLine(props: Omit<ProductCardProps, 'place' | 'isMine'>) {
  const { product, category, gone, onPress } = props;
  const { t, lang } = useI18n();
  const price = priceLabel(product, lang);
  const [photo] = productPhotos(product);
  const details = [
    product.duration && isolateNumber(minutesLabel(product.duration)),
    isFoodShop(category) && attrSummary(category, product.attrs, lang),
    product.sold_out && gone,
    product.hidden && t.productHidden,
  ].filter(Boolean);
  const isLarge = useLargeText();
  const priceText = !!price && <Words style={styles.price}>{isolateNumber(price)}</Words>;
  return (
    <Tap
      role="button"
      onPress={() => onPress(product)}
      style={({ pressed }) => [styles.line, product.hidden && styles.hidden, pressed && styles.pressed]}
    >
      {!!photo && <ProductPhoto path={photo} style={[styles.thumb, product.sold_out && styles.faded]} />}
      <Box style={styles.lineWords}>
        <Words numberOfLines={2} style={styles.name}>
          {product.name}
        </Words>
        {details.length > 0 && (
          <Words numberOfLines={1} style={styles.small}>
            {details.join(' · ')}
          </Words>
        )}
        {isLarge && priceText}
      </Box>
      {!isLarge && priceText}
    </Tap>
  );
});

const styles = StyleSheet.create({
  card: { flex: 1, borderRadius: radius.lg, overflow: 'hidden', backgroundColor: colors.surface },
  hidden: { opacity: 0.5 },
  pressed: { opacity: 0.85 },
  photo: { width: '100%', aspectRatio: 1 },
  faded: { opacity: 0.45 },
  tag: {
    position: 'absolute',
    top: 8,
    start: 8,
    paddingHorizontal: 9,
    paddingVertical: 4,
    borderRadius: 9,
    backgroundColor: 'rgba(34,24,18,0.82)',
  },
  tagText: { fontFamily: fonts.bodyBold, fontSize: fs(12), color: colors.white },
  // Texts in the opposite writing direction must also start at the leading edge of the card.
  words: {
    alignItems: 'flex-start',
    gap: 2,
    paddingHorizontal: space(3),
    paddingTop: space(2.5),
    paddingBottom: space(3),
  },
  name: { fontFamily: fonts.bodySemi, fontSize: fs(15.5), lineHeight: fs(20), color: colors.ink },
  price: { fontFamily: fonts.bodyBold, fontSize: fs(15.5), lineHeight: fs(21), color: colors.primary },
  small: { fontFamily: fonts.body, fontSize: fs(13), lineHeight: fs(18), color: colors.muted },
  mark: { fontFamily: fonts.bodyBold, fontSize: fs(13), color: colors.inkSoft },
  line: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space(3),
    minHeight: 76,
    padding: space(2.5),
    paddingEnd: space(4),
    borderRadius: radius.lg,
    backgroundColor: colors.surface,
    outlineOffset: -2,
  },
  thumb: { width: 56, height: 56, borderRadius: radius.md },
  lineWords: { alignItems: 'flex-start', flex: 1, minWidth: 0, gap: 2, paddingStart: space(1) },
});
