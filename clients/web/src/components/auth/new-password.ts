// The application's rules for new passwords. The service may have more.
export const PASSWORD_MIN_LENGTH = 8;

export function passwordProblem(password: string, confirmation: string): 'different' | 'short' | undefined {
  if (password !== confirmation) return 'different';
  return password.length < PASSWORD_MIN_LENGTH ? 'short' : undefined;
}
