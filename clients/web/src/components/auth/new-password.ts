// What the application asks of a new password; the service may ask for more.
export const PASSWORD_MIN_LENGTH = 8;

export function passwordProblem(password: string, confirmation: string): 'different' | 'short' | undefined {
  if (password !== confirmation) return 'different';
  return password.length < PASSWORD_MIN_LENGTH ? 'short' : undefined;
}
