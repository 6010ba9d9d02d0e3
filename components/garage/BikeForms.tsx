import { OverlayPresence } from '@/components/ui/OverlayPresence';
import type { GarageEvent, MaintenanceTask } from '@/lib/garage/garageEvents';
import { isElectricMotorcycle, type Motorcycle } from '@/lib/motorcycles/motorcycle';
import type { GarageProjection, ServiceRecord } from '@/lib/garage/projection';

import { HoursForm } from './HoursForm';
import { ServiceForm } from './ServiceForm';
import { SettingsForm } from './SettingsForm';
import { TaskForm } from './TaskForm';

/** A form over the page of a motorcycle. */
export type BikeForm =
  | { kind: 'settings' }
  | { kind: 'hours' }
  | { kind: 'task'; task?: MaintenanceTask }
  | { kind: 'service'; taskIds?: readonly string[]; record?: ServiceRecord };

interface BikeFormsProps {
  bike: Motorcycle;
  garage: GarageProjection;
  events: readonly GarageEvent[];
  open: BikeForm | null;
  onClose: () => void;
  onServiceSaved: (recordId: string) => void;
}

/** Each form has its own place, so that one can fade out while the next already opens. */
export function BikeForms({ bike, garage, events, open, onClose, onServiceSaved }: BikeFormsProps) {
  const form = { motorcycleId: bike.id, snapshot: garage, onClose };
  return (
    <>
      <OverlayPresence>
        {open?.kind === 'settings' ? (
          <SettingsForm {...form} electric={isElectricMotorcycle(bike)} />
        ) : null}
      </OverlayPresence>
      <OverlayPresence>
        {open?.kind === 'hours' ? <HoursForm {...form} events={events} /> : null}
      </OverlayPresence>
      <OverlayPresence>
        {open?.kind === 'task' ? (
          <TaskForm motorcycleId={bike.id} task={open.task} onClose={onClose} />
        ) : null}
      </OverlayPresence>
      <OverlayPresence>
        {open?.kind === 'service' ? (
          <ServiceForm
            {...form}
            initialTaskIds={open.taskIds}
            record={open.record}
            onSaved={onServiceSaved}
          />
        ) : null}
      </OverlayPresence>
    </>
  );
}
