/*
 * Draws a rider's profile from top to bottom: head, bio, whatever the caller puts in between,
 * clubs, garage and links. All but the clubs and the caller's part is read from the rider passed
 * in, while the clubs get just the profile id. The bio, the garage and the links drop out when
 * they are empty. A handler from the caller decides whether the motorcycles can be pressed.
 */
import { Image } from 'expo-image';
import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { ClubBadges } from '@/components/clubs/ClubBadges';
import { Avatar } from '@/components/ui/Avatar';
import { Icon } from '@/components/ui/Icon';
import { openLink } from '@/components/ui/openLink';
import { Section } from '@/components/ui/Section';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import {
  motorcycleEngineLabel,
  motorcycleName,
  type Motorcycle,
} from '@/lib/motorcycles/motorcycle';
import { DISCIPLINES, EXPERIENCE } from '@/lib/profile/riderLabels';
import { socialLinkLabel } from '@/lib/profile/socialLinks';
import { placeLabel } from '@/lib/search/pickedPlace';
import type { RiderProfile } from '@/lib/social/riderApi';
import { safeSocialUrl } from '@/lib/social/safeSocialUrl';

import { RiderBio } from './RiderBio';
import { RiderPhoto } from './RiderPhoto';

/**
 * Shared by the photo and by the avatar that replaces it, so the head keeps its layout either way.
 */
const PHOTO_SIZE = 68;

interface RiderDetailsProps {
  rider: RiderProfile;
  /** Where the garage leads; without it the motorcycles are only shown. */
  onMotorcyclePress?: (motorcycleId: string) => void;
  /** Stands after what the rider says about themselves. */
  children?: ReactNode;
}

/** A rider's whole public profile. */
export function RiderDetails({ rider, onMotorcyclePress, children }: RiderDetailsProps) {
  // The key of the bio joins the id and the text. RiderBio sets up its folding state at mount, so
  // another rider or an edited text has to mount a new one, or it would keep the old state.
  const { id, bio, motorcycles } = rider;
  // Links for which safeSocialUrl gives null are dropped, and the rows show and open what it
  // returned, not the raw value. The count below is taken after this, so a rider with no link left
  // gets no block of links.
  const links = rider.social_links.map(safeSocialUrl).filter((url) => url !== null);
  return (
    <>
      <Head rider={rider} />
      {bio ? <RiderBio key={`${id} ${bio}`} text={bio} /> : null}
      {children}
      <ClubBadges profile={id} />
      {motorcycles.length > 0 ? (
        <Section title="Гараж">
          {motorcycles.map((motorcycle) => (
            <MotorcycleCard
              key={motorcycle.id}
              motorcycle={motorcycle}
              onPress={onMotorcyclePress && (() => onMotorcyclePress(motorcycle.id))}
            />
          ))}
        </Section>
      ) : null}
      {links.length > 0 ? (
        <View>
          {links.map((url) => (
            <SocialLinkRow key={url} url={url} />
          ))}
        </View>
      ) : null}
    </>
  );
}

/**
 * Shows who the rider is: photo or avatar, name, place, chips and pace. The photo is keyed by
 * rider and address because RiderPhoto remembers whether it is open, and a new picture should
 * start closed. Without a photo the avatar cannot be pressed. An empty place label is replaced by
 * a text saying that the city is not given.
 */
function Head({ rider }: { rider: RiderProfile }) {
  const { id, name, avatar_url: photo, city, region, experience, preferred_pace: pace } = rider;
  // An unset start number or experience leaves an empty value here, which the filter removes. A
  // discipline code without a label is shown as enduro. A rider with number 7, one discipline and
  // no experience gets two chips, #7 and the discipline.
  const chips = [
    rider.start_number && `#${rider.start_number}`,
    ...rider.disciplines.map((code) => DISCIPLINES[code] ?? DISCIPLINES.enduro),
    experience && EXPERIENCE[experience],
  ].filter((chip) => !!chip);
  return (
    <View style={sheet.head}>
      <View style={sheet.identity}>
        {photo ? (
          <RiderPhoto key={`${id} ${photo}`} uri={photo} name={name} size={PHOTO_SIZE} />
        ) : (
          <Avatar name={name} size={PHOTO_SIZE} />
        )}
        <View style={sheet.texts}>
          <Text accessibilityRole="header" style={sheet.name}>
            {name}
          </Text>
          <View style={sheet.place}>
            <View style={sheet.pin}>
              <Icon name="place" size={16} color={COLORS.accent} />
            </View>
            <Text style={sheet.placeText}>
              {placeLabel(city, region) || 'Город пока не указан'}
            </Text>
          </View>
        </View>
      </View>
      {chips.length > 0 ? (
        <View style={sheet.chips}>
          {chips.map((chip) => (
            <Text key={chip} style={sheet.chip}>
              {chip}
            </Text>
          ))}
        </View>
      ) : null}
      {pace ? <Text style={sheet.placeText}>Темп: {pace}</Text> : null}
    </View>
  );
}

interface MotorcycleCardProps {
  motorcycle: Motorcycle;
  /**
   * Left undefined when the garage leads nowhere. The profile passes no function at all then,
   * because even one that does nothing would make the card look and act like a button.
   */
  onPress?: () => void;
}

function MotorcycleCard({ motorcycle, onPress }: MotorcycleCardProps) {
  const { photo_url: photo, is_primary: isPrimary } = motorcycle;
  const label = `Открыть ${motorcycleName(motorcycle)}`;
  // Built once, so the card looks the same in both wrappers below. Only the line about engine
  // hours and service depends on the handler, as it promises somewhere to go.
  const content = (
    <>
      {photo ? (
        <Image
          source={photo}
          contentFit="cover"
          accessibilityLabel="Фото мотоцикла"
          style={sheet.photo}
        />
      ) : null}
      <View style={sheet.motorcycle}>
        <Icon name="motorcycle" color={COLORS.accent} />
        <View style={sheet.texts}>
          <Text style={TYPE.title}>{motorcycleName(motorcycle)}</Text>
          <Text style={TYPE.caption}>
            {motorcycleEngineLabel(motorcycle)}
            {isPrimary ? ' · Основной мотоцикл' : ''}
          </Text>
          {onPress ? <Text style={sheet.garage}>Моточасы и обслуживание →</Text> : null}
        </View>
      </View>
    </>
  );
  // Without a handler the card is a plain view, so it neither reacts to touch nor takes the part
  // of a button.
  return onPress ? (
    <Tap accessibilityLabel={label} onPress={onPress} style={sheet.card}>
      {content}
    </Tap>
  ) : (
    <View accessibilityLabel={label} style={sheet.card}>
      {content}
    </View>
  );
}

/**
 * Opens the address as it comes, so a caller has to pass it through safeSocialUrl first, as the
 * profile does.
 */
function SocialLinkRow({ url }: { url: string }) {
  return (
    <Tap accessibilityRole="link" onPress={() => openLink(url)} style={sheet.link}>
      <Icon name="external" size={20} color={COLORS.accent} />
      <Text numberOfLines={1} style={sheet.linkText}>
        {socialLinkLabel(url)}
      </Text>
    </Tap>
  );
}

/**
 * The pin is as high as one line of body text, which keeps the icon at the first line when a long
 * place name wraps. Hidden overflow on the card cuts the photo to the rounded corners. The texts
 * take the room left in their row and may shrink, so a long name wraps there and does not push the
 * row wider.
 */
const sheet = StyleSheet.create({
  head: {
    gap: SPACE.l,
    padding: SPACE.l,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
  },
  identity: { flexDirection: 'row', alignItems: 'center', gap: SPACE.l },
  texts: { flex: 1, minWidth: 0, gap: SPACE.xs },
  name: { ...TYPE.screen, fontSize: 24, lineHeight: 30 },
  place: { flexDirection: 'row', gap: SPACE.xs },
  pin: { height: TYPE.body.lineHeight, justifyContent: 'center' },
  placeText: { ...TYPE.body, flexShrink: 1, color: COLORS.textSecondary },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.s },
  chip: {
    ...TYPE.strong,
    paddingHorizontal: SPACE.m,
    paddingVertical: SPACE.xs,
    borderRadius: RADIUS.pill,
    overflow: 'hidden',
    backgroundColor: COLORS.surfaceLight,
  },
  card: { borderRadius: RADIUS.card, overflow: 'hidden', backgroundColor: COLORS.surface },
  photo: { width: '100%', height: 180 },
  motorcycle: { flexDirection: 'row', alignItems: 'center', gap: SPACE.m, padding: SPACE.l },
  garage: { ...TYPE.strong, color: COLORS.accent },
  link: { minHeight: TARGET.least, flexDirection: 'row', alignItems: 'center', gap: SPACE.m },
  linkText: { ...TYPE.body, flex: 1 },
});
