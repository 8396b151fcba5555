// What a thrown value says.

export function failureText(failure: unknown): string {
  return failure instanceof Error ? failure.message : String(failure);
}
