/** The first argument of the shell's events. */
export function shellEvent<Details extends object>(details?: Details) {
  return {
    ...(details as Details),
    defaultPrevented: false,
    preventDefault() {
      this.defaultPrevented = true
    },
  }
}
