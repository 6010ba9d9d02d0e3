export function DiagnosticsRuntime() {
  return null;
}
