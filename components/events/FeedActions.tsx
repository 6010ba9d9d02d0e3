/*
 * Lays out two action cards side by side, with a wide entry to the guides under them. Creating an
 * event and finding a guide push a route from here. The plans are a sheet over the feed, so
 * opening them is left to the parent through onPlans. Both kinds of card share the same surface
 * style and differ in what is added to it.
 */
import { router } from 'expo-router';
import { StyleSheet, Text, View } from 'react-native';

import { Icon, type IconName } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

/** What else a rider may want here: company, the own plans, or a guide. */
export function FeedActions({ onPlans }: { onPlans: () => void }) {
  return (
    <>
      <View style={sheet.actions}>
        <ActionCard
          icon="plus"
          title="Создать выезд"
          text="Соберите компанию для катания"
          label="Создать выезд"
          hint="Организовать выезд и пригласить райдеров"
          onPress={() => router.push('/event/create')}
        />
        <ActionCard
          icon="calendar"
          title="Мои планы"
          text="Ваш календарь событий"
          label="Мои планы: открыть календарь"
          onPress={onPlans}
        />
      </View>
      <GuideEntry />
    </>
  );
}

interface ActionCardProps {
  icon: IconName;
  title: string;
  text: string;
  /**
   * Given to Tap as the accessibility label, apart from the visible title, so it can say what the
   * press does: 'Мои планы' is announced as 'Мои планы: открыть календарь'.
   */
  label: string;
  /**
   * Left out where the label says enough, as on the plans card.
   */
  hint?: string;
  onPress: () => void;
}

/**
 * The 'action' style is added to the shared card style and gives the card flex 1, so neighbours in
 * a row split the width equally however long their texts are.
 */
function ActionCard({ icon, title, text, label, hint, onPress }: ActionCardProps) {
  return (
    <Tap
      accessibilityLabel={label}
      accessibilityHint={hint}
      onPress={onPress}
      style={[sheet.card, sheet.action]}
    >
      <View style={sheet.title}>
        <Icon name={icon} size={16} color={COLORS.accent} />
        <Text style={sheet.titleText}>{title}</Text>
      </View>
      <Text style={TYPE.caption}>{text}</Text>
    </Tap>
  );
}

/**
 * Takes no props and pushes its route itself, so it can be placed outside FeedActions as well.
 */
export function GuideEntry() {
  return (
    <Tap
      accessibilityLabel="Найти гида: маршруты, цены и набор групп"
      onPress={() => router.push('/guides')}
      style={[sheet.card, sheet.guide]}
    >
      <View style={sheet.fill}>
        <View style={sheet.title}>
          <Icon name="route" size={16} color={COLORS.accent} />
          <Text style={sheet.titleText}>Найти гида</Text>
        </View>
        <Text style={TYPE.caption}>Новые места — с теми, кто знает маршрут</Text>
        <Text style={TYPE.caption}>Самому · Своей компанией · В группу</Text>
      </View>
      <Icon name="chevron" size={20} color={COLORS.textSecondary} />
    </Tap>
  );
}

/**
 * In 'fill', flex 1 with minWidth 0 lets the text column shrink and wrap, which keeps the chevron
 * inside the card when the text is long.
 */
const sheet = StyleSheet.create({
  actions: { flexDirection: 'row', gap: SPACE.s },
  card: { padding: SPACE.m, borderRadius: RADIUS.card, backgroundColor: COLORS.surface },
  action: { flex: 1, gap: SPACE.xs },
  title: { flexDirection: 'row', alignItems: 'center', gap: SPACE.xs },
  titleText: { ...TYPE.strong, flexShrink: 1 },
  guide: { flexDirection: 'row', alignItems: 'center', gap: SPACE.m },
  fill: { flex: 1, minWidth: 0, gap: SPACE.xs },
});
