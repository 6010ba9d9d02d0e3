import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { Card } from '@/components/ui/Card';
import { Icon } from '@/components/ui/Icon';
import { Skeleton, SkeletonCards } from '@/components/ui/Skeleton';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { ownWords } from '@/lib/backend/failureText';
import { COLORS } from '@/lib/config/palette';
import { useGarageStore } from '@/lib/garage/garageStore';
import {
  isElectricMotorcycle,
  type Motorcycle,
  motorcycleName,
} from '@/lib/motorcycles/motorcycle';
import type { GarageProjection } from '@/lib/garage/projection';
import { showAlert } from '@/lib/platform/alerts';

import { BikeForms, type BikeForm } from './BikeForms';
import { BikeHero } from './BikeHero';
import { GarageButton } from './GarageButton';
import { GaragePage } from './GaragePage';
import { GarageStatus } from './GarageStatus';
import { engineTypeText, hoursText } from './garageTexts';
import { MaintenancePlan } from './MaintenancePlan';
import { useBikeGarage } from './useBikeGarage';
import { useWayToList } from './useWayToList';

/** Engine hours and maintenance of one motorcycle. */
export function BikePage({ bike }: { bike: Motorcycle }) {
  const backToList = useWayToList();
  const loading = useGarageStore((state) => state.loading);
  const { events, garage } = useBikeGarage(bike);
  const [form, setForm] = useState<BikeForm | null>(null);
  const [savedId, setSavedId] = useState<string | null>(null);
  const electric = isElectricMotorcycle(bike);
  const isComing = loading && events.length === 0;
  const saved = garage.services.find(({ id, voided }) => id === savedId && !voided);
  return (
    <>
      <GaragePage>
        <GarageButton title="← Все мотоциклы" secondary style={sheet.back} onPress={backToList} />
        <BikeHero bike={bike} hours={hoursText(garage.hours.value)} />
        {saved ? (
          <SavedService
            motorcycleId={bike.id}
            recordId={saved.id}
            onVoided={() => setSavedId(null)}
          />
        ) : null}
        <BikeDetails
          bike={bike}
          garage={garage}
          electric={electric}
          isComing={isComing}
          onOpen={setForm}
        />
        <GarageStatus />
        {isComing ? (
          <SkeletonCards />
        ) : electric || garage.hasTemplate ? (
          <MaintenancePlan garage={garage} events={events} electric={electric} onOpen={setForm} />
        ) : (
          <Card>
            <Text accessibilityRole="header" style={TYPE.section}>
              Начните с регламента
            </Text>
            <Text style={TYPE.body}>
              Выберите 2Т или 4Т — появится список работ с общими интервалами. Затем отметьте
              последнее обслуживание или задайте ближайшие сроки.
            </Text>
            <GarageButton
              title="Выбрать тип двигателя"
              icon="wrench"
              disabled={loading}
              onPress={() => setForm({ kind: 'settings' })}
            />
          </Card>
        )}
      </GaragePage>
      <BikeForms
        bike={bike}
        garage={garage}
        events={events}
        open={form}
        onClose={() => setForm(null)}
        onServiceSaved={setSavedId}
      />
    </>
  );
}

interface SavedServiceProps {
  motorcycleId: string;
  recordId: string;
  onVoided: () => void;
}

/** A service was just saved: a wrong touch can be taken back at once. */
function SavedService({ motorcycleId, recordId, onVoided }: SavedServiceProps) {
  const busy = useGarageStore((state) => state.busy);
  const undo = async () => {
    try {
      const event = { kind: 'service_void', payload: { recordId } } as const;
      await useGarageStore.getState().commit(motorcycleId, [event]);
      onVoided();
    } catch (error) {
      showAlert('Не удалось отменить запись', ownWords(error, undefined));
    }
  };
  return (
    <Card>
      <View accessibilityLiveRegion="polite" style={sheet.saved}>
        <Icon name="check" color={COLORS.success} />
        <Text style={sheet.savedText}>Обслуживание сохранено. Сроки пересчитаны.</Text>
      </View>
      <GarageButton
        title="Отменить последнее обслуживание"
        secondary
        disabled={busy}
        onPress={() => void undo()}
      />
    </Card>
  );
}

const FUEL = { carburetor: 'Карбюратор', injection: 'Инжектор' } as const;

function engineLine({ settings }: GarageProjection, electric: boolean): string {
  const { year, engineType, fuelSystem } = settings;
  const engine = electric ? 'Электро' : engineType && engineTypeText(engineType);
  const parts = [year, engine, fuelSystem && FUEL[fuelSystem]].filter(Boolean);
  return parts.join(' · ') || 'Укажите год и тип двигателя';
}

function meterLine({ readingValue, readingAt }: GarageProjection['hours']): string {
  if (readingValue === null || readingAt === null) return 'Показание счётчика ещё не задано';
  const date = new Date(readingAt).toLocaleDateString('ru-RU');
  return `Счётчик: ${hoursText(readingValue)} мч · ${date}`;
}

interface BikeDetailsProps {
  bike: Motorcycle;
  garage: GarageProjection;
  electric: boolean;
  /** Nothing is known yet, which isn't the same as nothing being there. */
  isComing: boolean;
  onOpen: (form: BikeForm) => void;
}

function BikeDetails({ bike, garage, electric, isComing, onOpen }: BikeDetailsProps) {
  const loading = useGarageStore((state) => state.loading);
  const { estimatedHours, manualHours } = garage.hours;
  return (
    <Card>
      <View style={sheet.head}>
        <View style={sheet.texts}>
          <Text numberOfLines={2} style={TYPE.title}>
            {motorcycleName(bike)}
          </Text>
          {isComing ? (
            <Skeleton width="80%" height={21} />
          ) : (
            <Text style={TYPE.body}>{engineLine(garage, electric)}</Text>
          )}
        </View>
        <GarageButton
          title="Настроить"
          secondary
          disabled={loading}
          onPress={() => onOpen({ kind: 'settings' })}
        />
      </View>
      {isComing ? (
        <Skeleton height={61} />
      ) : (
        <View style={sheet.meter}>
          <Text style={TYPE.body}>{meterLine(garage.hours)}</Text>
          <Text style={TYPE.caption}>
            После сверки: заезды +{hoursText(estimatedHours)} мч · вручную +{hoursText(manualHours)}{' '}
            мч. Время заезда — оценка работы двигателя.
          </Text>
        </View>
      )}
      <GarageButton
        title="Сверить счётчик / добавить время"
        secondary
        disabled={loading}
        onPress={() => onOpen({ kind: 'hours' })}
      />
    </Card>
  );
}

const sheet = StyleSheet.create({
  back: { alignSelf: 'flex-start' },
  saved: { flexDirection: 'row', alignItems: 'center', gap: SPACE.m },
  savedText: { ...TYPE.strong, flex: 1 },
  head: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: SPACE.m },
  texts: { flexGrow: 1, flexShrink: 1, flexBasis: 140, gap: SPACE.xs },
  meter: { gap: SPACE.xs },
});
