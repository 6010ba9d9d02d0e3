import { useState } from 'react';
import { ActivityIndicator, Text, TextInput, View } from 'react-native';

import { LocationField } from '@/components/search/LocationField';
import { SearchAreaField } from '@/components/search/SearchAreaField';
import { Choice } from '@/components/ui/Choice';
import { Choices } from '@/components/ui/Choices';
import { ErrorText } from '@/components/ui/ErrorText';
import { ui } from '@/components/ui/filterStyles';
import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { COLORS } from '@/lib/config/palette';
import type { DiscoveryFilters } from '@/lib/events/discoveryItem';
import type { useMapLocation } from '@/lib/map/useMapLocation';

interface PlaceFilterProps {
  filters: DiscoveryFilters;
  onChange: (patch: Partial<DiscoveryFilters>) => void;
  location: ReturnType<typeof useMapLocation>;
}

const LOCATIONS = { anywhere: 'Везде', area: 'Город / область', nearby: 'Рядом' } as const;

/** Where events are looked for. */
export function PlaceFilter({ filters, onChange, location }: PlaceFilterProps) {
  // Stays as typed while the rider looks elsewhere.
  const [radiusText, setRadiusText] = useState(`${filters.radiusKm}`);
  return (
    <Choices
      title="Где"
      options={LOCATIONS}
      value={filters.location}
      onChange={(next) => {
        location.cancel();
        onChange({ location: next });
      }}
    >
      {filters.location === 'area' ? <AreaFilter filters={filters} onChange={onChange} /> : null}
      {filters.location === 'nearby' ? (
        <NearbyFilter
          filters={filters}
          onChange={onChange}
          location={location}
          radiusText={radiusText}
          onRadiusText={setRadiusText}
        />
      ) : null}
    </Choices>
  );
}

function AreaFilter({ filters, onChange }: Omit<PlaceFilterProps, 'location'>) {
  const { area, areaScope } = filters;
  return (
    <>
      <SearchAreaField
        value={area}
        onChange={(next) => onChange({ area: next, areaScope: next.city ? 'city' : 'region' })}
      />
      {area ? (
        <View accessibilityRole="radiogroup" style={ui.wrap}>
          <Choice
            label="В городе"
            selected={areaScope === 'city'}
            disabled={!area.city}
            onPress={() => onChange({ areaScope: 'city' })}
          />
          <Choice
            label="Во всём регионе"
            selected={areaScope === 'region'}
            disabled={!area.region}
            onPress={() => onChange({ areaScope: 'region' })}
          />
        </View>
      ) : null}
    </>
  );
}

const RADII = [10, 25, 50, 100, 250];

interface NearbyFilterProps extends PlaceFilterProps {
  radiusText: string;
  onRadiusText: (text: string) => void;
}

function NearbyFilter({
  filters,
  onChange,
  location,
  radiusText,
  onRadiusText,
}: NearbyFilterProps) {
  const { origin, radiusKm } = filters;
  const { locating, error, locate, cancel } = location;
  const chooseRadius = (text: string) => {
    onRadiusText(text);
    onChange({ radiusKm: Number(text.replace(',', '.')) });
  };
  return (
    <>
      <Text style={ui.label}>Искать рядом с</Text>
      <Tap
        accessibilityLabel="Определить мою позицию"
        accessibilityState={{ busy: locating }}
        disabled={locating}
        onPress={() => void locate()}
        style={ui.locationButton}
      >
        {locating ? (
          <ActivityIndicator size="small" color={COLORS.accent} />
        ) : (
          <Icon name="north" size={20} color={COLORS.accent} />
        )}
        <Text style={ui.text}>{locating ? 'Определяем позицию…' : 'Моя позиция'}</Text>
      </Tap>
      <LocationField
        label="Или точка на карте"
        description="Можно искать вокруг дачи или места поездки."
        allowArea
        value={null}
        onChange={({ latitude, longitude, label }) => {
          cancel();
          onChange({ origin: { latitude, longitude, label } });
        }}
      />
      {origin ? <Text style={ui.text}>{`Отсчёт: ${origin.label}`}</Text> : null}
      <ErrorText small text={error} />
      <Text style={ui.label}>Радиус, км</Text>
      <View accessibilityRole="radiogroup" accessibilityLabel="Радиус, км" style={ui.wrap}>
        {RADII.map((radius) => (
          <Choice
            key={radius}
            label={`${radius} км`}
            selected={radius === radiusKm}
            onPress={() => chooseRadius(`${radius}`)}
          />
        ))}
      </View>
      <TextInput
        accessibilityLabel="Свой радиус в километрах"
        placeholder="Свой радиус, км"
        placeholderTextColor={COLORS.textSecondary}
        selectionColor={COLORS.accent}
        keyboardAppearance="dark"
        keyboardType="decimal-pad"
        value={radiusText}
        onChangeText={chooseRadius}
        style={ui.input}
      />
      <Text style={ui.hint}>
        Расстояние по прямой. Выезды без точки на карте здесь не показаны.
      </Text>
    </>
  );
}
