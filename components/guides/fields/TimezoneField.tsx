/*
 * Lets the user choose a time zone from the rows of `EVENT_TIMEZONES` in a sheet. A press on a row
 * hands its `zone` to `onChange` and closes the sheet, with no confirming step. The parent owns
 * the value; only the open state is kept here.
 */
import { useState } from 'react';

import { Button } from '@/components/ui/Button';
import { OverlayPresence } from '@/components/ui/OverlayPresence';
import { SelectField } from '@/components/ui/SelectField';
import { Sheet } from '@/components/ui/Sheet';
import { EVENT_TIMEZONES } from '@/lib/events/eventZone';

interface TimezoneFieldProps {
  value: string;
  onChange: (zone: string) => void;
  disabled?: boolean;
}

/**
 * For display only; the value is compared and passed on as `zone`.
 */
const titleOf = ({ label, offset }: (typeof EVENT_TIMEZONES)[number]) => `${label} · UTC${offset}`;

/** By whose clocks the trip goes. */
export function TimezoneField({ value, onChange, disabled = false }: TimezoneFieldProps) {
  const [isOpen, setOpen] = useState(false);
  // Undefined when the value isn't among the rows. The field then shows the raw value, and no row
  // in the sheet gets the `primary` look.
  const chosen = EVENT_TIMEZONES.find(({ zone }) => zone === value);
  return (
    <>
      <SelectField
        label="Часовой пояс поездки"
        accessibilityLabel="Часовой пояс поездки"
        value={chosen ? titleOf(chosen) : value}
        placeholder="Выбрать"
        disabled={disabled}
        onPress={() => setOpen(true)}
      />
      <OverlayPresence>
        {isOpen ? (
          <Sheet title="Местное время поездки" onClose={() => setOpen(false)}>
            {EVENT_TIMEZONES.map((row) => (
              <Button
                key={row.zone}
                title={titleOf(row)}
                kind={row.zone === value ? 'primary' : 'secondary'}
                onPress={() => {
                  onChange(row.zone);
                  setOpen(false);
                }}
              />
            ))}
          </Sheet>
        ) : null}
      </OverlayPresence>
    </>
  );
}
