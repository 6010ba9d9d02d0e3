/*
 * Starts a Postgres server, prepares a role and a database on it, and runs the application's
 * migrations and the rider seed there through an ordinary pg client. Callers get a function for
 * further connections and one that closes them all and stops the server.
 */
import { readFileSync } from 'node:fs';
import path from 'node:path';

import type { PGlite, Transaction } from '@electric-sql/pglite';
import type { Client } from 'pg';

import { migrate } from '@/backend/database/migrations';

import { startPostgres } from './server';

const RIDERS = path.join(__dirname, '../seed/01_riders.sql');

/** As much of the local backend's database as migrations use. */
function asLocalDatabase(client: Client): PGlite {
  // A transaction gets this same object, since statements on one connection belong to whatever
  // transaction is open on it.
  const run = {
    exec: (sql: string) => client.query(sql),
    query: (sql: string, parameters?: unknown[]) => client.query(sql, parameters),
  };
  const database = {
    ...run,
    async transaction(work: (tx: Transaction) => Promise<unknown>) {
      await client.query('begin');
      try {
        const result = await work(run as unknown as Transaction);
        await client.query('commit');
        return result;
      } catch (error) {
        await client.query('rollback');
        throw error;
      }
    },
  };
  return database as unknown as PGlite;
}

export interface HostedProject {
  /** One more connection, like that of another request. */
  connect(): Promise<Client>;
  stop(): Promise<void>;
}

/** A database like that of a hosted project: whoever migrates it is no superuser. Has some riders. */
export async function startHostedProject(): Promise<HostedProject> {
  const server = startPostgres();
  const clients: Client[] = [];
  const connect = async () => {
    const client = await server.connect('postgres', 'velq');
    clients.push(client);
    return client;
  };
  const stop = async () => {
    await Promise.all(clients.map((client) => client.end()));
    server.stop();
  };
  try {
    const admin = await server.connect('supabase_admin', 'postgres');
    await admin.query('create role postgres login createrole bypassrls');
    // Roles created by postgres are granted back to it, so it can switch to them without being a
    // superuser.
    await admin.query(`alter role postgres set createrole_self_grant = 'set, inherit'`);
    await admin.query('create database velq owner postgres');
    await admin.end();
    const client = await connect();
    await migrate(asLocalDatabase(client));
    await client.query(readFileSync(RIDERS, 'utf8'));
    return { connect, stop };
  } catch (error) {
    // The caller never receives stop when the start fails, so the server has to be shut down here.
    await stop();
    throw error;
  }
}
