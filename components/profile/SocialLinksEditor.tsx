/*
 * Edits a list of social links that the parent owns: typing and removing send a whole new list
 * through onChange, while adding only names the network. Below the cards stands either the button
 * for adding, the choice of networks or, at the limit, nothing. Its own state is just which rows
 * were left and whether a network is being chosen. Each card parses its value while rendering, so
 * address and error always fit the text shown.
 */
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { Action } from '@/components/ui/Action';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/Card';
import { TextField } from '@/components/ui/TextField';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import {
  parseSocialLink,
  SOCIAL_NETWORKS,
  type SocialLink,
  type SocialNetwork,
} from '@/lib/profile/socialLinks';
import { MAX_SOCIAL_LINKS } from '@/lib/social/safeSocialUrl';

interface SocialLinksEditorProps {
  links: SocialLink[];
  /**
   * Gets the complete new list, not the changed link.
   */
  onChange: (links: SocialLink[]) => void;
  /**
   * The parent makes the new link, including its id. That id must be unique and stay the same
   * while the rider types, because it is the card's key and marks the row as touched; a changed id
   * would mount the field anew and lose the focus.
   */
  onAdd: (network: SocialNetwork) => void;
  disabled: boolean;
  /** Also of rows that the rider hasn't left yet. */
  showErrors: boolean;
}

/** Pages on social networks, each typed as a nick or pasted as a link. */
export function SocialLinksEditor({
  links,
  onChange,
  onAdd,
  disabled,
  showErrors,
}: SocialLinksEditorProps) {
  // Ids of the rows whose field has lost focus, so that an error doesn't appear during the first
  // typing. An id is added at each blur and can stand here twice, which makes no difference to
  // includes.
  const [touched, setTouched] = useState<readonly string[]>([]);
  // Whether the networks are shown in place of the add button. It matters only below the limit.
  const [choosing, setChoosing] = useState(false);
  return (
    <>
      <Text style={[TYPE.body, sheet.muted]}>
        Выберите соцсеть и введите ник или вставьте ссылку. До пяти страниц.
      </Text>
      {links.map((link) => (
        <LinkCard
          key={link.id}
          link={link}
          disabled={disabled}
          showError={showErrors || touched.includes(link.id)}
          onType={(value) =>
            onChange(links.map((other) => (other.id === link.id ? { ...link, value } : other)))
          }
          onLeave={() => setTouched([...touched, link.id])}
          onRemove={() => onChange(links.filter((other) => other.id !== link.id))}
        />
      ))}
      {links.length >= MAX_SOCIAL_LINKS ? null : choosing ? (
        <Card>
          <Text style={TYPE.strong}>Выберите соцсеть</Text>
          <View style={sheet.networks}>
            {SOCIAL_NETWORKS.map(({ id, label }) => (
              <Button
                key={id}
                title={label}
                kind="secondary"
                disabled={disabled}
                style={sheet.network}
                onPress={() => {
                  onAdd(id);
                  // Needed even if this link reaches the limit and the whole block goes: otherwise
                  // removing a link later would bring back the open choice and not the button.
                  setChoosing(false);
                }}
              />
            ))}
          </View>
          <View style={sheet.cancel}>
            <Action title="Отмена" disabled={disabled} onPress={() => setChoosing(false)} />
          </View>
        </Card>
      ) : (
        <Button
          title="Добавить соцсеть"
          icon="plus"
          kind="secondary"
          disabled={disabled}
          onPress={() => setChoosing(true)}
        />
      )}
    </>
  );
}

/**
 * The callbacks carry no id, as the editor binds each card to its link.
 */
interface LinkCardProps {
  link: SocialLink;
  disabled: boolean;
  showError: boolean;
  onType: (value: string) => void;
  onLeave: () => void;
  onRemove: () => void;
}

/**
 * Holds nothing itself: the text goes up through onType and comes back in link.
 */
function LinkCard({ link, disabled, showError, onType, onLeave, onRemove }: LinkCardProps) {
  const { network, value } = link;
  // An unknown network gets an empty label, and the card still renders.
  const label = SOCIAL_NETWORKS.find(({ id }) => id === network)?.label ?? '';
  // Parsed at each render. The resulting address appears as a hint while typing, but the error
  // waits for showError and for text that isn't blank: '   ' trims to nothing, so an empty row
  // shows no error even when all errors are asked for.
  const parsed = parseSocialLink(network, value);
  return (
    <Card style={sheet.card}>
      <View style={sheet.heading}>
        <Text style={[TYPE.strong, sheet.label]}>{label}</Text>
        <Action
          title="Удалить"
          accessibilityLabel={`Удалить ${label}`}
          disabled={disabled}
          onPress={onRemove}
        />
      </View>
      <TextField
        label={`${label}: ник или ссылка`}
        labelHidden
        placeholder={network === 'other' ? 'https://…' : 'Ваш ник или ссылка на профиль'}
        hint={parsed.url}
        error={showError && value.trim() ? parsed.error : null}
        autoCapitalize="none"
        autoCorrect={false}
        inputMode="url"
        editable={!disabled}
        value={value}
        onChangeText={onType}
        onBlur={onLeave}
      />
    </Card>
  );
}

/**
 * Network buttons start at 140 wide, grow to fill their row and wrap when the next one doesn't
 * fit.
 */
const sheet = StyleSheet.create({
  muted: { color: COLORS.textSecondary },
  card: { gap: 0, paddingTop: SPACE.xs },
  heading: { flexDirection: 'row', alignItems: 'center', gap: SPACE.m },
  label: { flex: 1 },
  networks: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.s },
  network: { flexGrow: 1, flexBasis: 140 },
  cancel: { alignSelf: 'center' },
});
