/*
 * Turns one ranked result into a tappable row with an icon, a title, a type line and, where there
 * is something to say, a subtitle and a closing line. The kind of the result picks the icon and
 * label, and the search context words the action for towns and regions. The row keeps no state and
 * hands the whole result back through onChoose.
 */
import { Keyboard, StyleSheet, Text, View } from 'react-native';

import { Icon, type IconName } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { isGeography, type RankedDocument, type SearchKind } from '@/lib/search/searchDocument';

import { CONTEXTS, KIND_LABELS, type SearchContext } from './searchContexts';

/**
 * The Record type makes a new kind a type error until it gets an icon here.
 */
const ICONS: Record<SearchKind, { name: IconName; color: string }> = {
  city: { name: 'place', color: COLORS.accent },
  region: { name: 'place', color: COLORS.accent },
  place: { name: 'place', color: COLORS.success },
  event: { name: 'calendar', color: COLORS.textSecondary },
  race: { name: 'calendar', color: COLORS.textSecondary },
};

/** What the rider gets from a tap, in place of the date for towns. */
function actionOf(result: RankedDocument, context: SearchContext): string {
  if (isGeography(result)) {
    // Outside the events context this is false, which filter(Boolean) drops just as it drops an
    // empty remainder. For «гонка Таганрог» the line becomes «События здесь · гонка».
    const rest = context === 'events' && result.remainingQuery;
    return [CONTEXTS[context].cityAction, rest].filter(Boolean).join(' · ');
  }
  // The detail of a place already stands in the type line, and an empty string leaves the closing
  // line out.
  if (result.kind === 'place') return '';
  return result.coordinate ? result.detail : `${result.detail} · Открыть описание`;
}

interface SearchResultRowProps {
  result: RankedDocument;
  context: SearchContext;
  onChoose: (result: RankedDocument) => void;
}

export function SearchResultRow({ result, context, onChoose }: SearchResultRowProps) {
  const { kind, title, subtitle, detail, corrected } = result;
  // A place is described by its own detail; an empty detail, or another kind, falls back to the
  // label of the kind.
  const type = (kind === 'place' && detail) || KIND_LABELS[kind];
  const action = actionOf(result, context);
  return (
    <Tap
      accessibilityLabel={`${KIND_LABELS[kind]}: ${[title, subtitle].filter(Boolean).join(', ')}`}
      onPress={() => {
        // The list lets taps through to its rows with the keyboard open, so the row has to dismiss
        // it.
        Keyboard.dismiss();
        onChoose(result);
      }}
      style={sheet.row}
    >
      <View style={sheet.badge}>
        <Icon {...ICONS[kind]} size={22} />
      </View>
      <View style={sheet.texts}>
        <Text numberOfLines={2} style={TYPE.title}>
          {title}
        </Text>
        <Text style={TYPE.caption}>{corrected ? `${type} · Похожее совпадение` : type}</Text>
        {subtitle ? (
          <Text numberOfLines={2} style={sheet.subtitle}>
            {subtitle}
          </Text>
        ) : null}
        {action ? (
          <Text style={isGeography(result) ? sheet.action : TYPE.caption}>{action}</Text>
        ) : null}
      </View>
    </Tap>
  );
}

const sheet = StyleSheet.create({
  row: {
    flexDirection: 'row',
    gap: SPACE.m,
    padding: SPACE.m,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
  },
  badge: {
    width: 40,
    height: 40,
    borderRadius: RADIUS.pill,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: COLORS.surfaceLight,
  },
  texts: { flex: 1, gap: 2 },
  subtitle: { ...TYPE.body },
  action: { ...TYPE.caption, fontWeight: '600', color: COLORS.accent },
});
