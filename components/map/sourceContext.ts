import { createContext } from 'react';

/** The id of the source that the layers inside belong to. */
export const SourceContext = createContext<string | undefined>(undefined);
