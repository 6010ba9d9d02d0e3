import { ScrollView, StyleSheet, Text, View } from 'react-native';
import type { StyleProp, ViewStyle } from 'react-native';

import { Button } from '@/components/ui/Button';
import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { MapItem } from '@/lib/map/mapItems';

import { ItemIcon, itemLabel } from './ItemIcon';

interface MapPreviewProps {
  item: MapItem;
  /** Where there is little height: the text scrolls above the buttons. */
  compact: boolean;
  onOpen: (item: MapItem) => void;
  onClose: () => void;
  style?: StyleProp<ViewStyle>;
}

function actionOf({ category, href }: MapItem): string {
  if (category !== 'search') return 'Подробнее';
  return href === '/ride-search' ? 'Мой поиск' : 'Написать';
}

/** What the chosen marker stands for, and the way to its page. */
export function MapPreview({ item, compact, onOpen, onClose, style }: MapPreviewProps) {
  const label = <Text style={sheet.label}>{itemLabel(item)}</Text>;
  const subtitle = item.subtitle ? (
    <Text numberOfLines={compact ? undefined : 2} style={sheet.text}>
      {item.subtitle}
    </Text>
  ) : null;
  const meta = item.meta ? <Text style={sheet.text}>{item.meta}</Text> : null;
  const open = (
    <Button
      title={actionOf(item)}
      accessibilityLabel="Подробнее об объекте"
      maxFontSizeMultiplier={1.6}
      onPress={() => onOpen(item)}
      style={compact && sheet.fill}
    />
  );
  const close = (
    <Tap accessibilityLabel="Закрыть выбранный объект" onPress={onClose} style={sheet.close}>
      <Icon name="close" />
    </Tap>
  );
  if (compact) {
    return (
      <View style={[sheet.card, style]}>
        <ScrollView style={sheet.scroll} contentContainerStyle={sheet.content}>
          <Text style={TYPE.title}>{item.title}</Text>
          {label}
          {subtitle}
          {meta}
        </ScrollView>
        <View style={sheet.row}>
          {open}
          {close}
        </View>
      </View>
    );
  }
  return (
    <View style={[sheet.card, style]}>
      <View style={sheet.head}>
        <ItemIcon item={item} />
        <View style={sheet.fill}>
          {label}
          <Text numberOfLines={3} style={TYPE.title}>
            {item.title}
          </Text>
        </View>
        {close}
      </View>
      {subtitle}
      {meta}
      {open}
    </View>
  );
}

const sheet = StyleSheet.create({
  card: {
    gap: SPACE.s,
    padding: SPACE.m,
    borderRadius: RADIUS.card + SPACE.xs,
    borderWidth: 1,
    borderColor: COLORS.border,
    backgroundColor: COLORS.surface,
    boxShadow: '0 4px 16px #0008',
  },
  scroll: { flex: 1 },
  content: { gap: SPACE.xs },
  row: { flexDirection: 'row', alignItems: 'center', gap: SPACE.xs },
  head: { flexDirection: 'row', gap: SPACE.m },
  fill: { flex: 1, minWidth: 0 },
  label: { ...TYPE.caption, fontWeight: '600' },
  text: { ...TYPE.body, color: COLORS.textSecondary },
  close: {
    width: TARGET.least,
    height: TARGET.least,
    marginTop: -SPACE.xs,
    marginRight: -SPACE.s,
    alignItems: 'center',
    justifyContent: 'center',
  },
});
