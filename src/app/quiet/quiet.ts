/** The members of a service that answer nothing. */
type EventName<Service> = {
  [Name in keyof Service]-?: Service[Name] extends (...args: never[]) => infer Result
    ? // biome-ignore lint/suspicious/noConfusingVoidType: tells a method without a result from one that may answer undefined
      [void] extends [Result]
      ? Name
      : never
    : never;
}[keyof Service];

/** Every field and question of a service, and those of its events that matter. */
type Answers<Service> = Omit<Service, EventName<Service>> & Partial<Pick<Service, EventName<Service>>>;

function swallow(): void {}

/** With a `then`, awaiting the service would hang for ever. */
function isEventName(name: string | symbol): boolean {
  return typeof name === "string" && name !== "then";
}

/** A service that gives these answers and swallows every other call. */
export function quiet<Service extends object>(answers: Answers<Service>): Service {
  const service: object = new Proxy(answers, {
    get(target, name) {
      if (name in target) return Reflect.get(target, name);
      return isEventName(name) ? swallow : undefined;
    },
    has: (target, name) => name in target || isEventName(name),
  });
  return service as Service; // the proxy supplies the events that the answers leave out
}
