/** The names of an object's methods, for tables that name one of them for each method of another object. */
export type MethodNames<Owner> = {
  [Name in keyof Owner]: Owner[Name] extends (...args: never[]) => unknown ? Name : never;
}[keyof Owner];
